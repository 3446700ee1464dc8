/** Pictures that were shown before have their shape at once. */
const known = new Map<string, number>();

const whileUnknown = 4 / 3;

export const imageAspect = (imageUrl: string | null) => known.get(imageUrl ?? '') ?? whileUnknown;

export function rememberImageAspect(imageUrl: string, aspect: number): void {
  known.set(imageUrl, aspect);
}
