import { useAnnouncement } from './use-announcement.ts';

/** Reads out what a search has found; `count` is undefined without a search, or while its answer is on its way. */
export function useSearchNews(count: number | undefined, some: string, none: string): void {
  const found = count ? some : none;
  useAnnouncement(count === undefined ? undefined : found);
}
