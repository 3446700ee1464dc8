/** A `pageScript` for whoever only speaks to the main process: the screens would cost most of the time. */
export const withoutScreens = "location.pathname.endsWith('/index.html') && window.stop()";
