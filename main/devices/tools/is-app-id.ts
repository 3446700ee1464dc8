/** Whether a text can be an app's id. Others wrote these ids, and the device's shell must find no command in them. */
export const isAppId = (text: string) => /^[A-Za-z0-9][\w.-]{0,254}$/.test(text);
