export type SystemImage = { package: string; apiLevel: number };

/** The Android versions that `sdkmanager --list` offers for this processor, newest first. */
export function pickSystemImages(listing: string, abi: string): SystemImage[] {
  if (!['arm64-v8a', 'x86_64'].includes(abi)) return [];
  const pattern = new RegExp(`system-images;android-(\\d+);google_apis;${abi}\\b`, 'g');
  const images = listing.replaceAll('/', ';').matchAll(pattern);
  const levels = new Map([...images].map(([name, level]) => [name, Number(level)]));
  return [...levels]
    .map(([name, apiLevel]) => ({ package: name, apiLevel }))
    .sort((one, other) => other.apiLevel - one.apiLevel);
}
