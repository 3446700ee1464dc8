import { type RefObject, useEffect } from 'react';
import { returnFocus } from '../focus/held-focus.ts';

export const noticeKey = 'F6';

/** Notices stand last in the page. This key leads to one from wherever the user is, and back. */
export function useNoticeKey(notice: RefObject<HTMLElement | null>): void {
  useEffect(() => {
    const press = (event: KeyboardEvent) => {
      if (event.key !== noticeKey || event.repeat) return;
      event.preventDefault();
      if (notice.current?.contains(document.activeElement)) returnFocus();
      else notice.current?.querySelector('button')?.focus();
    };
    window.addEventListener('keydown', press);
    return () => window.removeEventListener('keydown', press);
  }, [notice]);
}
