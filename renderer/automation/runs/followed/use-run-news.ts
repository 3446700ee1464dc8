import { useState } from 'react';
import { useAnnouncement } from '../../../core/controls/news/use-announcement.ts';

/**
 * Reads out how a run or an exploration goes on. What happens while its page is hidden is told when the user comes
 * back, and only the last of it.
 */
export function useRunNews(news: string | undefined, isShown = true): void {
  const [told, setTold] = useState(news);
  if (isShown && told !== news) setTold(news);
  useAnnouncement(told);
}
