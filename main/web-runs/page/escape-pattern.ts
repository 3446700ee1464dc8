/** For a text that is to be found as it stands, within a regular expression. */
export const escapePattern = (text: string) => text.replace(/[\\^$.*+?()[\]{}|]/g, '\\$&');
