type News = { id: number; text: string };

let news: readonly News[] = [];
let count = 0;
const listeners = new Set<() => void>();

/** Long enough for a screen reader to take it up; later a user who walks through the page shouldn't meet old news. */
const keptMs = 5_000;

/** Has what a seeing user notices read out, once and when the screen reader has finished its sentence. */
export function announce(text: string): void {
  count += 1;
  const entry = { id: count, text };
  change([...news, entry]);
  setTimeout(() => change(news.filter((known) => known !== entry)), keptMs);
}

function change(next: readonly News[]): void {
  news = next;
  for (const tell of listeners) tell();
}

export const currentNews = () => news;

export function watchNews(listener: () => void): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}
