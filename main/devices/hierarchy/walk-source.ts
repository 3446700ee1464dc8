import { StringDecoder } from 'node:string_decoder';
import { setImmediate } from 'node:timers/promises';
import { SaxesParser } from 'saxes';
import type { MobilePlatform } from '../../../shared/contracts/primitives.ts';
import { InspectorError } from './inspector-error.ts';

const mostBytes = 2_097_152;
const mostNodes = 10_000;
const deepest = 128;
const sliceLength = 65_536;
const longestSliceMs = 8;

const roots = { android: 'hierarchy', ios: 'AppiumAUT' };

/** One node of a screen's hierarchy, as the automation server describes it. */
export type SourceNode = {
  name: string;
  attributes: Readonly<Record<string, string>>;
  /** Its place from the root down. */
  xpath: string;
};

export type SourceVisitor = {
  /** Sees each value just before the node that it belongs to. */
  visitValue(value: string): void;
  visitNode(node: SourceNode): void;
};

/**
 * Visits every node of a page source, parents first. Large screens are read in slices, between which the main
 * process attends to its windows. A document that is broken anywhere is refused, whatever was visited before.
 */
export async function walkSource(
  source: string,
  platform: MobilePlatform,
  visitor: SourceVisitor,
): Promise<void> {
  const bytes = Buffer.from(source);
  // Without declarations there are no entities to expand and nothing to fetch.
  if (bytes.length > mostBytes || /<!(?:DOCTYPE|ENTITY)/i.test(source)) {
    throw new InspectorError('INVALID_SOURCE');
  }
  const walk = new Walk(platform, visitor);
  const parser = new SaxesParser<{ xmlns?: false; position: false }>({ position: false });
  parser.on('error', (cause) => {
    throw new InspectorError('INVALID_SOURCE', { cause });
  });
  parser.on('attribute', ({ value }) => visitor.visitValue(value));
  parser.on('opentag', ({ name, attributes }) => walk.open(name, attributes));
  parser.on('closetag', () => walk.close());

  let sliceEnd = performance.now() + longestSliceMs;
  const decoder = new StringDecoder();
  for (let start = 0; start < bytes.length; start += sliceLength) {
    // Each slice is decoded by itself, as strings cut from a longer one are slower to read.
    parser.write(decoder.write(bytes.subarray(start, start + sliceLength)));
    if (performance.now() < sliceEnd) continue;
    await setImmediate();
    sliceEnd = performance.now() + longestSliceMs;
  }
  parser.close();
  walk.assertSound();
}

/** Numbers the nodes, and keeps the first fault until the whole document has proved to be well-formed. */
class Walk {
  readonly #platform: MobilePlatform;
  readonly #visitor: SourceVisitor;
  readonly #path: { xpath: string; children: number }[] = [{ xpath: '', children: 0 }];
  #nodes = 0;
  #fault: unknown;

  constructor(platform: MobilePlatform, visitor: SourceVisitor) {
    this.#platform = platform;
    this.#visitor = visitor;
  }

  open(name: string, attributes: Record<string, string>): void {
    const parent = this.#path.at(-1);
    if (!parent || this.#fault) return;
    parent.children += 1;
    const xpath = `${parent.xpath}/*[${parent.children}]`;
    this.#path.push({ xpath, children: 0 });
    this.#nodes += 1;
    try {
      const isRightRoot = this.#nodes > 1 || name === roots[this.#platform];
      const depth = this.#path.length - 2;
      if (!isRightRoot || this.#nodes > mostNodes || depth > deepest) {
        throw new InspectorError('INVALID_SOURCE');
      }
      this.#visitor.visitNode({ name, attributes, xpath });
    } catch (error) {
      this.#fault = error;
    }
  }

  close(): void {
    if (!this.#fault) this.#path.pop();
  }

  assertSound(): void {
    if (this.#fault) throw this.#fault;
  }
}
