import type { Pixels } from './codecs.ts';

/** Gives each new pixel the mean of the area that it covers, weighted by opacity so that edges stay clean. */
export function resize(source: Pixels, width: number, height: number): Pixels {
  const data = Buffer.alloc(width * height * 4);
  for (let y = 0; y < height; y += 1) {
    const rows = span(y, height, source.height);
    for (let x = 0; x < width; x += 1) {
      data.set(mean(source, span(x, width, source.width), rows), (y * width + x) * 4);
    }
  }
  return { width, height, data };
}

type Span = { from: number; to: number };

function span(index: number, size: number, sourceSize: number): Span {
  const from = Math.floor((index * sourceSize) / size);
  return { from, to: Math.max(from + 1, Math.floor(((index + 1) * sourceSize) / size)) };
}

function mean({ data, width }: Pixels, columns: Span, rows: Span): number[] {
  const sum = { red: 0, green: 0, blue: 0, alpha: 0 };
  for (let y = rows.from; y < rows.to; y += 1) {
    for (let x = columns.from; x < columns.to; x += 1) {
      const start = (y * width + x) * 4;
      const [red = 0, green = 0, blue = 0, alpha = 0] = data.subarray(start, start + 4);
      sum.red += red * alpha;
      sum.green += green * alpha;
      sum.blue += blue * alpha;
      sum.alpha += alpha;
    }
  }
  const count = (columns.to - columns.from) * (rows.to - rows.from);
  const opacity = sum.alpha || 1;
  return [sum.red / opacity, sum.green / opacity, sum.blue / opacity, sum.alpha / count].map(Math.round);
}
