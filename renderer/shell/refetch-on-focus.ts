import { focusManager } from '@tanstack/react-query';

/** Data is read again when the user comes back to the window, even if the window stayed visible meanwhile. */
export function refetchOnFocus(): void {
  focusManager.setEventListener((comeBack) => {
    const listen = () => comeBack();
    window.addEventListener('focus', listen);
    document.addEventListener('visibilitychange', listen);
    return () => {
      window.removeEventListener('focus', listen);
      document.removeEventListener('visibilitychange', listen);
    };
  });
}
