/** Pictures that were shown before have their shape at once. */
const known = new Map<string, number>();

export const imageAspect = (imageUrl: string | null, whileUnknown = 4 / 3) =>
  known.get(imageUrl ?? '') ?? whileUnknown;

/** Whether the picture was shown before. */
export const isKnownImage = (imageUrl: string | null) => known.has(imageUrl ?? '');

export function rememberImageAspect(imageUrl: string, aspect: number): void {
  known.set(imageUrl, aspect);
}
