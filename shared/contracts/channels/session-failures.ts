/* Messages by which the pages tell failures apart: of an error, its message alone comes through the bridge. */

export const loginCancelled = 'DESKTOP_LOGIN_CANCELLED';
export const loginTimedOut = 'DESKTOP_LOGIN_TIMED_OUT';
/** The server could not be asked whether the session is still valid. */
export const sessionUnverified = 'Desktop session verification unavailable';
export const keychainUnavailable = 'Secure OS credential storage is unavailable';
