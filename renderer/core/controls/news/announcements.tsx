import { VisuallyHidden } from '@mantine/core';
import { useSyncExternalStore } from 'react';
import { createPortal } from 'react-dom';
import { currentNews, watchNews } from './announce.ts';

/** The one place that reads news out. It stands beside the page, as what lies behind a dialog stays silent. */
export function Announcements() {
  const news = useSyncExternalStore(watchNews, currentNews);
  return createPortal(
    <VisuallyHidden role="status" aria-atomic={false} className="vostrel-announcements">
      {news.map(({ id, text }) => (
        <p key={id}>{text}</p>
      ))}
    </VisuallyHidden>,
    document.body,
  );
}
