/** A file as the service has stored it, with its reference. */
export type StoredFile = { key: string; url: string };

/** How records name a stored file; `DesktopImage` turns it into an address that loads. */
export const fileReferenceUrl = (key: string) => `/api/file?key=${encodeURIComponent(key)}`;

export const isFileReference = (address = ''): boolean => address.startsWith('/api/file?');

/** The small picture of a plain file reference; any other value stays as it is. */
export function thumbnailUrl<Source>(reference: Source): Source | string {
  return typeof reference === 'string' && /^\/api\/file\?key=[^&]+$/.test(reference)
    ? `${reference}&variant=thumb`
    : reference;
}
