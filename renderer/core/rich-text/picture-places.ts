import { type EditorState, Plugin, PluginKey, Selection, type Transaction } from '@tiptap/pm/state';
import type { StepMap } from '@tiptap/pm/transform';
import { Decoration, DecorationSet, type EditorView } from '@tiptap/pm/view';
import { Extension } from '@tiptap/react';

/** Where a picture will stand once it is stored, and the selected text that it replaces then. */
type Place = { id: string; from: number; to: number; label: string };
type Change = { kept?: Place; ended?: string };

const key = new PluginKey<readonly Place[]>('picturePlaces');

const placesOf = (state: EditorState): readonly Place[] => key.getState(state) ?? [];

/**
 * Keeps the places of pictures that are on their way. They are drawn, but no part of the text, so that nothing of
 * them is ever stored.
 */
export const PicturePlaces = Extension.create({
  name: 'picturePlaces',
  addProseMirrorPlugins: () => [
    new Plugin<readonly Place[]>({
      key,
      state: {
        init: () => [],
        apply(transaction, places) {
          const { kept, ended }: Change = transaction.getMeta(key) ?? {};
          const end = places.findIndex(({ id }) => id === ended);
          const followed = places.flatMap((place, index) => {
            if (index === end) return [];
            // Of several pictures at one point, the later ones stand behind the earlier ones.
            const isBehind = index > end && place.to === places[end]?.to;
            return follow(place, transaction.mapping.maps, isBehind ? 1 : -1) ?? [];
          });
          return kept ? [...followed, kept] : followed;
        },
      },
      props: {
        decorations: (state) => DecorationSet.create(state.doc, placesOf(state).flatMap(draw)),
      },
    }),
  ],
});

/** Moves a place with the text around it. It ends with that text, and what is written into it stays. */
function follow(place: Place, maps: readonly StepMap[], side: 1 | -1): Place | undefined {
  let { from, to } = place;
  for (const map of maps) {
    let isWrittenIn = false;
    map.forEach((oldStart, oldEnd, newStart, newEnd) => {
      isWrittenIn ||= oldStart > from && oldEnd < to && newEnd > newStart;
    });
    const end = map.mapResult(to, side);
    if (end.deletedAcross) return undefined;
    from = isWrittenIn ? end.pos : Math.min(map.map(from, 1), end.pos);
    to = end.pos;
  }
  return { ...place, from, to };
}

function draw({ id, from, to, label }: Place): Decoration[] {
  const drawn = () => {
    const place = document.createElement('span');
    place.className = 'vostrel-shared-rich-text__coming-picture';
    place.role = 'status';
    place.textContent = label;
    return place;
  };
  return [
    Decoration.inline(from, to, { class: 'vostrel-shared-rich-text__replaced' }),
    // What is typed here stands behind the picture.
    Decoration.widget(to, drawn, { side: -1, key: id }),
  ];
}

/** Keeps a place for a picture: at the given point, or at the selection, which the picture will replace. */
export function keepPlace(view: EditorView, label: string, point?: number): Place {
  const { doc, selection, tr } = view.state;
  const from = point ?? Math.max(selection.from, Selection.atStart(doc).from);
  const to = point ?? Math.min(selection.to, Math.max(from, Selection.atEnd(doc).to));
  const kept = { id: crypto.randomUUID(), from, to, label };
  tr.setMeta(key, { kept } satisfies Change);
  // What is typed from now on must not take the place of the selected text.
  if (point === undefined && !selection.empty) {
    const behind = doc.resolve(to);
    tr.setSelection(Selection.findFrom(behind, 1, true) ?? Selection.near(behind, -1));
  }
  view.dispatch(tr);
  return kept;
}

export const endPlace = (view: EditorView, id: string): void =>
  view.dispatch(view.state.tr.setMeta(key, { ended: id } satisfies Change));

/** Puts a picture into its place, unless that was deleted meanwhile. */
export function fillPlace(view: EditorView, id: string, src: string): void {
  const { state } = view;
  const places = placesOf(state);
  const index = places.findIndex((kept) => kept.id === id);
  const place = places[index];
  const { image, paragraph } = state.schema.nodes;
  const picture = image?.create({ src });
  if (!place || !picture || !paragraph) return;
  const tr = state.tr.setMeta(key, { ended: id } satisfies Change).delete(place.from, place.to);
  const point = tr.doc.resolve(tr.mapping.map(place.to, -1));
  if (point.parent.isTextblock) {
    const isAtEnd = point.parentOffset === point.parent.content.size;
    // Behind a heading goes on an ordinary text.
    tr.split(point.pos, 1, isAtEnd ? [{ type: paragraph }] : undefined).insert(point.pos + 1, picture);
    const isAtPoint = ({ to }: Place) => to === place.to;
    if (!places.slice(index + 1).some(isAtPoint)) dropLineBehind(tr, point.pos + 2);
    if (!places.slice(0, index).some(isAtPoint)) dropLineBefore(tr, point.pos + 1);
  } else tr.insert(point.pos, picture);
  view.dispatch(tr);
}

/** Where no text stood behind a picture, its line is left only for the caret. */
function dropLineBehind(tr: Transaction, start: number): void {
  const place = tr.doc.resolve(start);
  const line = place.nodeAfter;
  if (!line || line.content.size > 0) return;
  const end = start + line.nodeSize;
  if (tr.selection.from <= start || tr.selection.from >= end) tr.delete(start, end);
  else if (line === place.parent.lastChild) tr.setNodeAttribute(start, 'isEndLine', true);
}

function dropLineBefore(tr: Transaction, end: number): void {
  const place = tr.doc.resolve(end);
  const index = place.index();
  if (place.nodeBefore?.content.size === 0 && place.parent.canReplace(index - 1, index)) {
    tr.delete(end - place.nodeBefore.nodeSize, end);
  }
}
