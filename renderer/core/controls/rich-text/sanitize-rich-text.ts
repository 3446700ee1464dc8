import DOMPurify from 'dompurify';

const blocks = ['p', 'h1', 'h2', 'h3', 'h4', 'h5', 'h6', 'ul', 'ol', 'li', 'blockquote', 'pre', 'hr', 'img'];
const marks = ['strong', 'b', 'em', 'i', 's', 'del', 'u', 'code', 'a', 'br'];

/** Reduces stored HTML to what the editor can write. Anything else that it holds comes out as its text. */
export function sanitizeRichText(html: string): string {
  return DOMPurify.sanitize(html, {
    ALLOWED_TAGS: [...blocks, ...marks],
    ALLOWED_ATTR: ['href', 'src', 'alt', 'title', 'start'],
    ADD_URI_SAFE_ATTR: ['start'],
    ALLOW_DATA_ATTR: false,
    ALLOW_ARIA_ATTR: false,
    ALLOWED_URI_REGEXP: /^(?:https?:|mailto:|\/api\/file\?)/i,
  });
}
