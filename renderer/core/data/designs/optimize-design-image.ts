export type OptimizedDesignImage = {
  /** The source itself, or a smaller one made of it. */
  file: File;
  originalBytes: number;
  optimized: boolean;
  /** Only the first picture of an animation is left. */
  flattenedAnimation: boolean;
};

export async function optimizeDesignImage(source: File): Promise<OptimizedDesignImage> {
  return { file: source, originalBytes: source.size, optimized: false, flattenedAnimation: false };
}
