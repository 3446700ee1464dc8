import { BlockWriter, containers } from './block-writer.ts';
import { type MarkupTag, pickAttributes, readMarkup } from './read-markup.ts';

const texts = new Set(['p', 'h1', 'h2', 'h3', 'h4', 'h5', 'h6', 'pre']);
const marks = new Set(['strong', 'b', 'em', 'i', 's', 'strike', 'del', 'u', 'code', 'a']);
/** Blocks that the editor doesn't know: what they hold becomes paragraphs. */
const otherBlocks = new Set(
  `address article aside body caption center dd details dialog dir div dl dt fieldset figcaption figure footer form
  header hgroup html legend main menu nav optgroup option search section summary table tbody tfoot thead title`.split(
    /\s+/,
  ),
);
const attributesOf: Partial<Record<string, readonly string[]>> = {
  a: ['href', 'title', 'target', 'rel'],
  code: ['class'],
  img: ['src', 'alt', 'title', 'width', 'height'],
  ol: ['start', 'type'],
};

/** The only elements that simplified markup holds. */
export const knownElements = [...containers, ...texts, ...marks, 'br', 'hr', 'img'];
export const knownAttributes = [...new Set(Object.values(attributesOf).flatMap((names) => names ?? []))];

/**
 * Rewrites HTML in the few elements that the editor knows, with all of its words and the breaks between them. The
 * browser's parser would repeat unclosed formatting in each later block, so that a short text could keep it busy for
 * minutes; here the work grows with the length alone.
 */
export function simplifyMarkup(html: string): string {
  const writer = new BlockWriter(html);
  for (const piece of readMarkup(html)) {
    if (typeof piece === 'string') writer.text(piece);
    else if (piece.isEnd) end(writer, piece.name);
    else start(writer, piece);
  }
  return writer.finish();
}

function start(writer: BlockWriter, { name, attributes }: MarkupTag): void {
  const picked = () => {
    const written = pickAttributes(attributes, attributesOf[name] ?? []);
    if (name === 'img' && !/ (?:width|height)=/.test(written)) return written + sizeInStyle(attributes);
    return name === 'code' ? keepLanguage(written) : written;
  };
  if (name === 'br') writer.lineBreak();
  else if (name === 'td' || name === 'th') writer.startCell();
  else if (name === 'tr') writer.startRow();
  else if (otherBlocks.has(name)) writer.separate();
  else if (writer.isSpent) {
    if (isBlock(name)) writer.separate();
  } else if (marks.has(name)) writer.startMark(name, picked());
  else if (texts.has(name)) writer.openBlock(name);
  else if (containers.has(name)) writer.openContainer(name, picked());
  else if (name === 'img') writer.picture(picked());
  else if (name === 'hr') writer.rule();
}

/** Some clients write the size of a picture into its style. */
function sizeInStyle(attributes: string): string {
  const sizes = pickAttributes(attributes, ['style']).matchAll(
    /(?<![\w-])(width|height):\s*(\d+)(?:\.\d+)?(px|%)/gi,
  );
  return [...sizes].map(([, side, size, unit]) => ` ${side}="${size}${unit === '%' ? unit : ''}"`).join('');
}

/** With any other class a stored text could wear the styles of the application. */
function keepLanguage(written: string): string {
  const [language] = /(?<=["\s])language-[^"\s]+/.exec(written) ?? [];
  return language ? ` class="${language}"` : '';
}

function end(writer: BlockWriter, name: string): void {
  if (marks.has(name)) writer.endMark(name);
  else if (containers.has(name)) writer.closeContainer(name);
  else if (isBlock(name)) writer.separate();
}

const isBlock = (name: string) =>
  texts.has(name) || containers.has(name) || otherBlocks.has(name) || /^(?:t[dhr]|hr)$/.test(name);
