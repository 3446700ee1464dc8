/** Notes how long the page takes each time to come back to what waits for it. */
export function watchStandstills(): number[] {
  const gaps: number[] = [];
  let last = performance.now();
  setInterval(() => {
    const now = performance.now();
    gaps.push(now - last);
    last = now;
  }, 5);
  return gaps;
}
