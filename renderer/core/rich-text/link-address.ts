const hasScheme = /^[a-z][a-z0-9+.-]*:(?!\d)/i;
const mailAddress = /^[^\s@/]+@[^\s@/]+$/;

/** A typed address in the form in which it leads to the same place from everywhere. */
export function completeAddress(typed: string): string {
  const address = typed.trim();
  if (!address || hasScheme.test(address) || /^[/#?\\]/.test(address)) return address;
  return `${mailAddress.test(address) ? 'mailto:' : 'https://'}${address}`;
}

/** Nobody else can open it, and it often holds the user's name. */
export const isOnOwnDisk = (address: string): boolean => /^(?:file:|blob:|[a-z]:|\\\\)/i.test(address.trim());

/** What may stay in a stored text. Which addresses can be opened is decided where the text is shown. */
export const harmlessAddress = /^(?!(?:javascript|vbscript|data):)/i;
export const isHarmlessAddress = (address: string): boolean =>
  harmlessAddress.test(address.replace(/[^!-~]/g, ''));

const enclosed = String.raw`\([^\s<>"()]*\)|\[[^\s<>"[\]]*\]`;
const webAddress = String.raw`\b(?:https?:\/\/|www\.)(?:${enclosed}|[^\s<>"()[\]])*(?:${enclosed}|[^\s<>"()[\].,;:!?'])`;
const mail = String.raw`(?<![\w.+-])[\w.+-]+@[\w-]+(?:\.[\w-]+)+`;

/**
 * The addresses in a text. A name without "www." or "https://" is none: those of apps and files, such as
 * com.example.app, look like the names of servers.
 */
export const findAddresses = (text: string) => text.matchAll(new RegExp(`${webAddress}|${mail}`, 'gi'));
export const isFullAddress = (text: string): boolean => /^(?:https?:\/\/|www\.)|@/i.test(text);
