export const badgeSize = 16;

type Color = [red: number, green: number, blue: number, alpha: number];

const transparent: Color = [0, 0, 0, 0];
const white: Color = [255, 255, 255, 255];
const disc: Color = [60, 60, 220, 255];

/** Draws an exclamation mark on a blue disc, 4 bytes a pixel in the order blue, green, red, alpha. */
export function drawAttentionBadge(): Buffer {
  const pixels = Buffer.alloc(badgeSize * badgeSize * 4);
  for (let y = 0; y < badgeSize; y += 1) {
    for (let x = 0; x < badgeSize; x += 1) {
      const [red, green, blue, alpha] = colorAt(x, y);
      pixels.set([blue, green, red, alpha], (y * badgeSize + x) * 4);
    }
  }
  return pixels;
}

function colorAt(x: number, y: number): Color {
  if ((x - 7.5) ** 2 + (y - 7.5) ** 2 > 56) return transparent;
  const isMark = (x === 7 || x === 8) && y >= 3 && y <= 12 && y !== 10;
  return isMark ? white : disc;
}
