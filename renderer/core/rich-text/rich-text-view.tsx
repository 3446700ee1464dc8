/*
 * Turns a string of stored HTML into DOM nodes in a layout effect, so that the text stands before
 * the browser paints. The nodes are adjusted while they are still in the fragment from
 * sanitizeRichText, and then replace what the element held. React renders that element without
 * children, so it leaves them alone.
 */
import { Typography } from '@mantine/core';
import { useLayoutEffect, useRef } from 'react';
import { writtenLanguage } from '../language/written-language.ts';
import { copySelection } from './copied-text.ts';
import { completeAddress } from './link-address.ts';
import { loadPicture } from './load-picture.ts';
import './rich-text.css';
import { sanitizeRichText } from './sanitize-rich-text.ts';

/** Shows rich text as the service has stored it, without what could do harm. */
export function RichTextView({ html, className = '' }: { html: string; className?: string }) {
  const content = useRef<HTMLDivElement>(null);

  useLayoutEffect(() => {
    const shown = new AbortController();
    const text = sanitizeRichText(html);
    for (const link of text.querySelectorAll('a')) {
      if (link.hasAttribute('href')) link.href = completeAddress(link.getAttribute('href') ?? '');
      link.target = '_blank';
      link.rel = 'noopener noreferrer';
    }
    for (const image of text.querySelectorAll('img')) {
      const source = image.getAttribute('src') ?? '';
      // Taken off before the fragment enters the page, where the browser would request it at once.
      // Whether it comes back is up to loadPicture.
      image.removeAttribute('src');
      void loadPicture(image, source, shown.signal);
    }
    // With start="3" the items get 3, 4 and 5; a list without a start begins at 1.
    for (const list of text.querySelectorAll('ol')) {
      // A part of a list that is copied keeps its numbers.
      for (const [index, item] of [...list.children].entries())
        (item as HTMLLIElement).value = list.start + index;
    }
    content.current?.replaceChildren(text);
    // Runs when the HTML changes or the view goes away; an address that is resolved after that is
    // no longer set.
    return () => shown.abort();
  }, [html]);

  const classes = `vostrel-shared-rich-text__view ${className}`.trimEnd();
  return <Typography ref={content} className={classes} lang={writtenLanguage(html)} onCopy={copySelection} />;
}
