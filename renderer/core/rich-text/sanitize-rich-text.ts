import DOMPurify from 'dompurify';
import { harmlessAddress } from './link-address.ts';
import { knownAttributes, knownElements, simplifyMarkup } from './simplify-markup.ts';

/** Addresses that a reader may open. */
const openable = /^(?:https?:|mailto:|www\.|\/api\/file\?)/i;

/**
 * Reduces stored HTML to what the editor can write; of anything else only the text is left. The result belongs to a
 * document of its own, in which nothing loads or runs.
 */
export function sanitizeRichText(html: string, purpose: 'show' | 'edit' = 'show'): DocumentFragment {
  const safe = DOMPurify.sanitize(simplifyMarkup(html), {
    RETURN_DOM_FRAGMENT: true,
    ALLOWED_TAGS: knownElements,
    ALLOWED_ATTR: knownAttributes,
    ADD_URI_SAFE_ATTR: ['start', 'type', 'target', 'rel', 'class', 'width', 'height'],
    ALLOW_DATA_ATTR: false,
    ALLOW_ARIA_ATTR: false,
    ALLOWED_URI_REGEXP: purpose === 'edit' ? harmlessAddress : openable,
  });
  return safe ?? document.createDocumentFragment();
}
