/** Whether a text can name an app. A device's shell reads these names, and must find no command of a colleague's in them. */
export const isAppId = (text: string) => /^[A-Za-z0-9][\w.-]{0,254}$/.test(text);
