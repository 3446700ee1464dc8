import { Fragment, type MarkType, type Node, Slice } from '@tiptap/pm/model';
import { completeAddress, findAddresses } from './link-address.ts';

/** Makes links of the addresses in a pasted text, in time that grows with its length alone. */
export const linkAddresses = ({ content, openStart, openEnd }: Slice, link: MarkType): Slice =>
  new Slice(linkWithin(content, link), openStart, openEnd);

function linkWithin(content: Fragment, link: MarkType): Fragment {
  const nodes: Node[] = [];
  for (const node of content.content) {
    if (node.isText) nodes.push(...linkText(node, link));
    else nodes.push(node.type.spec.code ? node : node.copy(linkWithin(node.content, link)));
  }
  return Fragment.fromArray(nodes);
}

function linkText(node: Node, link: MarkType): Node[] {
  if (node.marks.some(({ type }) => type === link || type.excludes(link))) return [node];
  const parts: Node[] = [];
  let end = 0;
  for (const { index, 0: address } of findAddresses(node.text ?? '')) {
    if (index > end) parts.push(node.cut(end, index));
    end = index + address.length;
    parts.push(
      node.cut(index, end).mark(link.create({ href: completeAddress(address) }).addToSet(node.marks)),
    );
  }
  return end < node.nodeSize ? [...parts, node.cut(end)] : parts;
}
