import type { Pixels } from './pixels.ts';

/**
 * Gives each new pixel the mean of the area that it covers, weighted by opacity so that edges stay clean. Nothing is
 * made for a single pixel: the application waits for it, as it does for the shell's own code.
 */
export function resize(source: Pixels, width: number, height: number): Pixels {
  const data = Buffer.alloc(width * height * 4);
  const columns = Array.from({ length: width + 1 }, (_, x) => Math.floor((x * source.width) / width));
  for (let y = 0; y < height; y += 1) {
    const top = Math.floor((y * source.height) / height);
    const bottom = Math.max(top + 1, Math.floor(((y + 1) * source.height) / height));
    for (let x = 0; x < width; x += 1) {
      const left = columns[x] ?? 0;
      const right = Math.max(left + 1, columns[x + 1] ?? 0);
      writeMean(source, left, right, top, bottom, data, (y * width + x) * 4);
    }
  }
  return { width, height, data };
}

function writeMean(
  { data, width }: Pixels,
  left: number,
  right: number,
  top: number,
  bottom: number,
  target: Buffer,
  place: number,
): void {
  let [red, green, blue, alpha] = [0, 0, 0, 0];
  for (let y = top; y < bottom; y += 1) {
    const end = (y * width + right) * 4;
    for (let start = (y * width + left) * 4; start < end; start += 4) {
      const opacity = data[start + 3] ?? 0;
      red += (data[start] ?? 0) * opacity;
      green += (data[start + 1] ?? 0) * opacity;
      blue += (data[start + 2] ?? 0) * opacity;
      alpha += opacity;
    }
  }
  const weight = alpha || 1;
  target[place] = Math.round(red / weight);
  target[place + 1] = Math.round(green / weight);
  target[place + 2] = Math.round(blue / weight);
  target[place + 3] = Math.round(alpha / ((right - left) * (bottom - top)));
}
