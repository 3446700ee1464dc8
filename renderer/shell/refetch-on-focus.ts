import { focusManager } from '@tanstack/react-query';

/** Views are read anew when the user comes back to the window, also when it stayed in sight meanwhile. */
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
