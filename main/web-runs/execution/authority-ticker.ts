const periodMs = 1000;

/** Asks again and again, one question at a time, until it is stopped. The authority itself acts on a refusal. */
export function startAuthorityTicker(check: () => Promise<void>): () => void {
  let isAsking = false;
  const ask = async () => {
    if (isAsking) return;
    isAsking = true;
    await check().catch(() => {});
    isAsking = false;
  };
  const timer = setInterval(ask, periodMs);
  return () => clearInterval(timer);
}
