/*
 * Puts the screens of the app on the design canvas, with their pictures, tags and the arrows
 * between them. The short name of a screen ties everything together: it names the picture file,
 * gives the design its id and marks both ends of an arrow. Tags are stored first, then the designs
 * that use them, and the arrows last.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Design } from '../records/designs.ts';
import type { Project } from '../records/projects.ts';
import type { Records } from '../records/records.ts';
import { placeDesign } from '../resources/designs/designs.ts';
import { addPicture, fileReference } from '../resources/stored-files.ts';
import { people } from './people.ts';

type Screen = { name: string; title: string; tags: string[]; column: number; row: number };

/**
 * Tags are written as one string and split at spaces, so 'booking 2.4' means two tags and no tag
 * can contain a space.
 */
const screen = (name: string, title: string, tags: string, column: number, row: number): Screen => ({
  name,
  title,
  tags: tags.split(' '),
  column,
  row,
});

/** Every screen that has a picture, with its place in the flow. */
export const screens = [
  screen('welcome', 'Welcome', '가입', 0, 0),
  screen('phone', '휴대폰 번호 입력', '가입', 1, 0),
  screen('code', '인증번호 입력', '가입', 2, 0),
  screen('passport', '여권 등록', '가입 2.4', 3, 0),
  screen('home', '홈: 오늘 밤 남은 침대', '홈', 0, 1),
  screen('search', 'Search ports and stations', 'booking', 1, 1),
  screen('calendar', 'Choose the night', 'booking', 2, 1),
  screen('results', 'Departures', 'booking', 3, 1),
  screen('cabin', 'Choose your beds', 'booking 2.4', 4, 1),
  screen('passengers', 'Who is travelling?', 'booking', 5, 1),
  screen('payment', '결제', '결제 booking', 6, 1),
  screen('payment-failed', '결제 실패', '결제', 6, 0),
  screen('confirmed', 'Your beds are waiting', 'booking', 7, 1),
  screen('ticket', '乗船券', '乗船', 7, 2),
  screen('boarding', '乗船のご案内', '乗船 2.4', 6, 2),
  screen('live', '航海中', '乗船', 5, 2),
  screen('delay', '遅延のお知らせ', '遅延', 4, 2),
  screen('rebook', '別の便を選ぶ', '遅延 2.4', 3, 2),
  screen('refund', '환불 요청', '결제', 2, 2),
  screen('trips', 'My trips', '홈', 1, 2),
  screen('settings', 'Settings', '홈', 0, 2),
];

/**
 * Pairs of source and target, separated by commas. A name that is not in `screens` makes
 * addConnection throw.
 */
const flow = `welcome phone, phone code, code passport, code home, home search, search calendar, calendar results,
  results cabin, cabin passengers, passengers payment, payment payment-failed, payment confirmed, confirmed ticket,
  ticket boarding, boarding live, ticket delay, delay rebook, rebook ticket, home trips, trips refund, home settings`;

/**
 * The size of one cell of the canvas: payment, in column 6 and row 1, lies at 1920, 600.
 */
const columnWidth = 320;
const rowHeight = 600;

/**
 * A fixed id lets rules and connections name a design without looking it up. It does not contain
 * the project, so the same screens in a second project would get the same ids.
 */
export const designId = (name: string) => `dsg_${name}`;

export function addDesigns(db: Records, project: Project): Design[] {
  // Many screens share a tag, so the names go through a Set and each is stored once; the map then
  // gives its id by name.
  const tags = new Map(
    [...new Set(screens.flatMap((one) => one.tags))].map((name) => {
      const tag = db.tags.add({ projectId: project.id, name, createdById: project.userId });
      return [name, tag.id];
    }),
  );
  const designs = screens.map((one) => {
    const { key } = addPicture(db, project, people.emma.id, 'image/webp', pictureOf(one.name));
    const design = db.designs.add({
      id: designId(one.name),
      projectId: project.id,
      title: one.title,
      description: null,
      imageKey: key,
      imageUrl: fileReference(key),
      createdById: people.emma.id,
      updatedById: null,
    });
    placeDesign(db, design, { canvasX: one.column * columnWidth, canvasY: one.row * rowHeight });
    for (const name of one.tags) {
      db.designTags.add({ projectId: project.id, designId: design.id, tagId: tags.get(name) ?? '' });
    }
    return design;
  });
  // The line breaks inside `flow` are whitespace around the pairs, which trim and the split at
  // whitespace take away.
  for (const line of flow.split(',')) addConnection(db, project, line.trim().split(/\s+/));
  return designs;
}

/**
 * Reads from the screens folder next to this file and throws if the picture is missing. The logo
 * comes from here as well, though it is not a screen.
 */
export function pictureOf(name: string): Buffer {
  return readFileSync(join(import.meta.dirname, 'screens', `${name}.webp`));
}

function addConnection(db: Records, project: Project, names: string[]): void {
  const [source, target] = names.map((name) => screens.find((one) => one.name === name));
  if (!source || !target) throw new Error(`No screens for ${names}`);
  // Arrows within a row join the facing sides, and arrows between rows join top and bottom, even
  // when the columns differ. Rows grow downwards. So home to search gives r-s and l-t, ticket to
  // boarding, which runs to the left, l-s and r-t, code to home b-s and t-t, and payment to
  // payment-failed t-s and b-t.
  const isBeside = source.row === target.row;
  const isForward = target.column > source.column;
  const across = isForward ? (['r-s', 'l-t'] as const) : (['l-s', 'r-t'] as const);
  const along = target.row > source.row ? (['b-s', 't-t'] as const) : (['t-s', 'b-t'] as const);
  const [sourceHandle, targetHandle] = isBeside ? across : along;
  // The color depends on the target alone: the arrows into delay and rebook stand out, the one
  // from rebook back to ticket does not.
  db.designConnections.add({
    projectId: project.id,
    sourceDesignId: designId(source.name),
    targetDesignId: designId(target.name),
    sourceHandle,
    targetHandle,
    color: target.tags.includes('遅延') ? '#FA5252' : '#7950F2',
    lineType: 'SMOOTHSTEP',
    origin: 'MANUAL',
  });
}
