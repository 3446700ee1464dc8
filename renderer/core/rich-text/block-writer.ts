/** Elements that hold blocks rather than text. */
export const containers: ReadonlySet<string> = new Set(['ul', 'ol', 'li', 'blockquote']);

/** Spaces around a line break at the edge of a block are the layout of the source, no part of the text. */
function withoutLayoutBefore(text: string): string {
  const words = text.trimStart();
  return !words || text.slice(0, text.length - words.length).includes('\n') ? words : text;
}

function withoutLayoutAfter(text: string): string {
  const words = text.trimEnd();
  return text.slice(words.length).includes('\n') ? words : text;
}

type Mark = { name: string; tag: string };

const isList = (name: string | undefined) => name === 'ul' || name === 'ol';

/**
 * How much markup a text may come to: each tag costs its own length and `elementCost`, as every element takes time
 * and memory. That is enough for 100,000 characters in paragraphs of twenty characters each.
 */
const affordable = 120_000;
const elementCost = 20;
/** With endless accents, which may be written as references, the browser's time grows with the square of a block's length. */
const endlessAccents = /(?:\p{M}|&#?\w{1,40};){100}/u;
const longestBlock = 10_000;
/** Splits a text between words, or within a word that is endless, but never within a character. */
const parts = /(?:&#?\w{1,40};|.){1,9000}(?:&#?\w{1,40};|\S){0,1000}\s?/gsu;
const deepestContainer = 12;
const mostMarks = 8;

/**
 * Writes well-formed HTML of the blocks that the editor knows. Once `affordable` is used up, the rest is written as
 * lines of plain text.
 */
export class BlockWriter {
  #written: string[] = [];
  #left = affordable;
  #containers: string[] = [];
  /** The paragraph, heading or preformatted text that takes the next words. */
  #block = '';
  #blockLength = 0;
  readonly #longestBlock: number;
  /** Separates the next words from those before. */
  #gap: 'none' | 'cell' | 'block' = 'none';
  /** Cells at the start of a row in which nothing stands; undefined once something does. */
  #emptyCells: number | undefined;
  #marks: Mark[] = [];
  #openMarks: Mark[] = [];

  /** Takes the whole source, as only a harmful one has its long blocks parted. */
  constructor(source: string) {
    this.#longestBlock = endlessAccents.test(source) ? longestBlock : Number.POSITIVE_INFINITY;
  }

  get isSpent(): boolean {
    return this.#left <= 0;
  }

  text(text: string): void {
    for (const [part] of text.matchAll(parts)) this.#write(part);
  }

  #write(text: string): void {
    const isFirst = this.#block !== 'pre' && (this.#blockLength === 0 || this.#gap !== 'none');
    const words = isFirst ? withoutLayoutBefore(text) : text;
    if (!words) return;
    this.#closeGap();
    if (!this.#block || this.#blockLength + words.length > this.#longestBlock)
      this.openBlock(this.#block || 'p');
    this.#openMarksOfText();
    this.#written.push(words);
    this.#blockLength += words.length;
  }

  lineBreak(): void {
    if (this.isSpent) {
      this.separate();
      return;
    }
    this.#closeGap();
    if (!this.#block) this.openBlock('p');
    if (this.#block === 'pre') this.#written.push('\n');
    else this.#open('br');
    this.#blockLength += 1;
  }

  /** What comes next is no part of the same paragraph. */
  separate(): void {
    if (this.#gap === 'none') this.#gap = 'block';
  }

  /** Cells stand beside each other in the line of their row. */
  startCell(): void {
    if (this.#gap === 'cell') this.#written.push('\t');
    if (this.#block === 'p') this.#gap = 'cell';
    else if (!this.#block && this.#emptyCells !== undefined) this.#emptyCells += 1;
  }

  startRow(): void {
    if (this.isSpent) this.#gap = 'block';
    else {
      this.closeBlock();
      this.#emptyCells = -1;
    }
  }

  openBlock(name: string): void {
    // The first paragraph of a cell goes on in the line of its row.
    if (this.#gap === 'cell' && name === 'p') return;
    this.closeBlock();
    this.#openItem();
    this.#open(name);
    this.#block = name;
    if (name === 'p' && this.#emptyCells) this.#written.push('\t'.repeat(Math.max(0, this.#emptyCells)));
    this.#emptyCells = undefined;
  }

  closeBlock(): void {
    this.#gap = 'none';
    if (!this.#block) return;
    this.#trimEnd();
    this.#closeMarks(0);
    this.#written.push(`</${this.#block}>`);
    this.#block = '';
    this.#blockLength = 0;
  }

  /** A picture within a paragraph stays in it. */
  picture(attributes: string): void {
    this.#closeGap();
    if (!this.#block) this.#openItem();
    this.#open('img', attributes);
    this.#blockLength += 1;
  }

  rule(): void {
    this.closeBlock();
    this.#openItem();
    this.#open('hr');
  }

  openContainer(name: string, attributes = ''): void {
    this.closeBlock();
    const isItem = name === 'li';
    if (isItem && this.#containers.at(-1) === 'li') this.#closeContainers(this.#containers.length - 1);
    if (isItem && !isList(this.#containers.at(-1))) this.openContainer('ul');
    if (!isItem && this.#containers.length >= deepestContainer) return;
    if (!isItem) this.#openItem();
    this.#open(name, attributes);
    this.#containers.push(name);
  }

  closeContainer(name: string): void {
    const place = this.#containers.lastIndexOf(name);
    // The end of an item doesn't end the list within it.
    if (place < 0 || (name === 'li' && this.#containers.slice(place).some(isList))) return;
    this.closeBlock();
    this.#closeContainers(place);
  }

  startMark(name: string, attributes: string): void {
    if (this.#marks.length < mostMarks)
      this.#marks = [...this.#marks, { name, tag: `<${name}${attributes}>` }];
  }

  endMark(name: string): void {
    const place = this.#marks.findLastIndex((mark) => mark.name === name);
    if (place >= 0) this.#marks = this.#marks.toSpliced(place, 1);
  }

  finish(): string {
    this.closeBlock();
    this.#closeContainers(0);
    return this.#written.join('');
  }

  #open(name: string, attributes = ''): void {
    const tag = `<${name}${attributes}>`;
    this.#left -= elementCost + tag.length;
    this.#written.push(tag);
  }

  #closeGap(): void {
    const gap = this.#gap;
    this.#gap = 'none';
    if (gap === 'none' || !this.#block) return;
    if (gap === 'cell') this.#written.push('\t');
    else if (this.#blockLength === 0) return;
    else if (this.#block === 'pre' || this.isSpent) this.#written.push('\n');
    else this.closeBlock();
  }

  /** A list may hold nothing but items: anything between them goes into the item before, or into a new one. */
  #openItem(): void {
    if (!isList(this.#containers.at(-1))) return;
    if (this.#written.at(-1) === '</li>') this.#written.pop();
    else this.#open('li');
    this.#containers.push('li');
  }

  #closeContainers(place: number): void {
    for (const name of this.#containers.splice(place).reverse()) this.#written.push(`</${name}>`);
  }

  #openMarksOfText(): void {
    const wanted = this.isSpent ? [] : this.#marks;
    const same = this.#openMarks.findIndex((mark, place) => mark !== wanted[place]);
    this.#closeMarks(same < 0 ? this.#openMarks.length : same);
    for (const mark of wanted.slice(this.#openMarks.length)) {
      this.#left -= elementCost + mark.tag.length;
      this.#written.push(mark.tag);
      this.#openMarks.push(mark);
    }
  }

  #closeMarks(place: number): void {
    for (const { name } of this.#openMarks.splice(place).reverse()) this.#written.push(`</${name}>`);
  }

  /** Drops what isn't seen at the end of a block: a line break and the layout of the source. */
  #trimEnd(): void {
    const last = this.#written.at(-1) ?? '';
    if (this.#block === 'pre' || last.startsWith('</')) return;
    if (last === '<br>') this.#written.pop();
    else if (!last.startsWith('<')) this.#written.push(withoutLayoutAfter(this.#written.pop() ?? ''));
  }
}
