import DOMPurify from 'dompurify';
import { knownAttributes, knownElements, simplifyMarkup } from './simplify-markup.ts';

/**
 * Reduces stored HTML to what the editor can write; of anything else only the text is left. The result belongs to a
 * document of its own, in which nothing loads or runs.
 */
export function sanitizeRichText(html: string): DocumentFragment {
  const safe = DOMPurify.sanitize(simplifyMarkup(html), {
    RETURN_DOM_FRAGMENT: true,
    ALLOWED_TAGS: knownElements,
    ALLOWED_ATTR: knownAttributes,
    ADD_URI_SAFE_ATTR: ['start'],
    ALLOW_DATA_ATTR: false,
    ALLOW_ARIA_ATTR: false,
    ALLOWED_URI_REGEXP: /^(?:https?:|mailto:|\/api\/file\?)/i,
  });
  return safe ?? document.createDocumentFragment();
}
