/** Types that a design image may have, in the order in which the clipboard is searched for them. */
export const DESIGN_IMAGE_TYPES = ['image/png', 'image/jpeg', 'image/webp', 'image/gif'] as const;

const extensions = { 'image/png': 'png', 'image/jpeg': 'jpg', 'image/webp': 'webp', 'image/gif': 'gif' };

export const DESIGN_BULK_UPLOAD_LIMIT = 300;

export const DESIGN_PROJECT_LIMIT = 1000;

const mebibyte = 1024 * 1024;

/** How a chosen image is made small enough to be uploaded. */
export const DESIGN_IMAGE_PREPARATION = {
  sourceMaxBytes: 100 * mebibyte,
  targetBytes: 9 * mebibyte,
  scaleFactor: 0.82,
  rounds: 7,
  qualities: [0.9, 0.82, 0.74, 0.66, 0.58],
} as const;

export class DesignImagePreparationError extends Error {
  override readonly name = 'DesignImagePreparationError';
  readonly code: 'source_too_large' | 'decode_failed' | 'optimization_failed';

  constructor(code: DesignImagePreparationError['code']) {
    super(code);
    this.code = code;
  }
}

export async function imageFileFromClipboard(items: readonly ClipboardItem[]): Promise<File | undefined> {
  for (const item of items) {
    const type = DESIGN_IMAGE_TYPES.find((candidate) => item.types.includes(candidate));
    if (type) return new File([await item.getType(type)], `clipboard-image.${extensions[type]}`, { type });
  }
}

export function formatMegabytes(bytes: number): string {
  return (bytes / mebibyte).toFixed(bytes >= 10 * mebibyte ? 1 : 2);
}

export function webpFileName(name: string): string {
  return `${name.replace(/\.[^/.]+$/, '') || 'design-image'}.webp`;
}
