/*
 * Serves the browser side of the desktop login. The first request lists the people as links, the
 * second names one of them, stores a short-lived login code and redirects to the port where the
 * desktop program listens. The program then trades the code through the desktop-exchange route. A
 * request with a result instead shows a closing page.
 */
import { z } from 'zod';
import { product } from '../../../shared/product.ts';
import { escapeMarkup } from '../../common/markup.ts';
import { get, Plain, type Route } from '../core/routes.ts';
import { newToken } from '../core/tokens.ts';

const fiveMinutes = 300_000;

/**
 * A query with a valid result matches the first form. The 43 characters of the challenge are the
 * length of an unpadded base64url SHA-256 digest.
 */
const SignIn = z.union([
  z.object({ result: z.enum(['success', 'error']) }),
  z.object({
    code_challenge: z.string().regex(/^[\w-]{43}$/),
    state: z.string().regex(/^[\w-]{32}$/),
    callback_port: z.string().regex(/^\d{1,5}$/),
    /** The person chosen on the page. */
    as: z.string().optional(),
  }),
]);

/** The page that the system browser opens for a login: one click on a person signs in. */
export const signInPage: Route[] = [
  get('/desktop-auth', { caller: 'anyone', query: SignIn }, ({ query, db, clock }) => {
    if ('result' in query) return closingPage(query.result);
    const { code_challenge: challenge, state, callback_port: port } = query;
    const user = db.users.find(query.as);
    // A missing choice and an unknown id both lead back to the list of people.
    if (!user) {
      const people = db.users.where({}).all();
      // The link repeats the whole query and adds the person, because the second request is
      // checked from the start and needs challenge, state and port again.
      const link = (id: string) => `/desktop-auth?${new URLSearchParams({ ...query, as: id })}`;
      const choices = people.map(
        ({ id, name, email }) =>
          `<a href="${escapeMarkup(link(id))}"><b>Sign in as ${escapeMarkup(name)}</b>${escapeMarkup(email)}</a>`,
      );
      return html(`Sign in to ${product.name}`, choices.join(''));
    }
    const code = newToken('dcode');
    const expiresAt = clock.iso(fiveMinutes);
    // The exchange compares challenge, state and port with this record, so the port is stored as a
    // number, the type it has there.
    db.loginCodes.add({ code, userId: user.id, challenge, state, callbackPort: Number(port), expiresAt });
    const location = `http://127.0.0.1:${port}/auth-callback?${new URLSearchParams({ code, state })}`;
    // Status 303 makes the browser fetch the callback with GET.
    return new Plain('', { location }, 303);
  }),
];

function closingPage(result: 'success' | 'error'): Plain {
  return result === 'success'
    ? html('You are signed in', `<p>Go back to ${product.name}. This window can be closed.</p>`)
    : html('The sign-in did not work', `<p>Go back to ${product.name} and try once more.</p>`);
}

/**
 * Title and content go into the markup as they are, so callers must escape text from records
 * first, as the list of people does.
 */
function html(title: string, content: string): Plain {
  const page = `<!doctype html><html lang="en"><meta charset="utf-8"><title>${title}</title><style>
    :root { color-scheme: light dark; font: 16px/1.5 system-ui, sans-serif }
    body { display: grid; place-content: center; min-height: 100vh; margin: 0 }
    main { width: min(22rem, 90vw); display: grid; gap: .75rem }
    h1 { font-size: 1.4rem; margin: 0 0 .5rem }
    p { margin: 0 }
    a { display: grid; padding: .75rem 1rem; border: 1px solid #8886; border-radius: .6rem; color: inherit;
        text-decoration: none; font-size: .85rem }
    a b { font-size: 1rem }
    a:hover, a:focus-visible { border-color: #7950f2; outline: 2px solid #7950f244 }
  </style><main><h1>${title}</h1>${content}</main></html>`;
  return new Plain(page, { 'content-type': 'text/html; charset=utf-8' });
}
