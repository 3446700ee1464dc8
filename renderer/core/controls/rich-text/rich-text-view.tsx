/*
 * Sanitizes stored HTML, adjusts its links and pictures, and puts the finished nodes into the page
 * by hand, outside React's rendering. The order matters: pictures give up their address first, and
 * `loadPicture` decides what they get instead.
 */
import { Typography } from '@mantine/core';
import { useLayoutEffect, useRef } from 'react';
import { writtenLanguage } from '../../language/written-language.ts';
import { loadPicture } from './load-picture.ts';
import './rich-text.css';
import { sanitizeRichText } from './sanitize-rich-text.ts';

/** Shows rich text as the service has stored it, without what could do harm. */
export function RichTextView({ html, className = '' }: { html: string; className?: string }) {
  const content = useRef<HTMLDivElement>(null);

  useLayoutEffect(() => {
    // Aborted when the HTML changes or the view goes away, so that pictures of replaced text
    // aren't filled in late.
    const shown = new AbortController();
    const text = sanitizeRichText(html);
    for (const link of text.querySelectorAll('a')) {
      link.target = '_blank';
      link.rel = 'noopener noreferrer';
    }
    for (const image of text.querySelectorAll('img')) {
      const source = image.getAttribute('src') ?? '';
      image.removeAttribute('src');
      void loadPicture(image, source, shown.signal);
    }
    content.current?.replaceChildren(text);
    return () => shown.abort();
  }, [html]);

  const classes = `vostrel-shared-rich-text__view ${className}`.trimEnd();
  return <Typography ref={content} className={classes} lang={writtenLanguage(html)} />;
}
