/*
 * Checks which actions decided on one screen may still be done after it has changed. Each case
 * compares the default screen with one that differs in a single point, and lists the actions that
 * must remain.
 */
import { expect, test } from 'vitest';
import { parseUiHierarchy } from '../../devices/hierarchy/parse-ui-hierarchy.ts';
import type { DeviceAction } from './action-guard.ts';
import { fitsChangedScreen } from './fits-changed-screen.ts';

const node = (kind: string, [top, bottom]: [number, number], text: string, ...inner: string[]) =>
  `<node class="${kind}" bounds="[0,${top}][100,${bottom}]" text="${text}" clickable="true">${inner.join('')}</node>`;
const screen = ({ banner = 'Sale', word = 'Lamp', top = 50, over = '' }) =>
  node(
    'List',
    [0, 100],
    '',
    node('Banner', [0, 40], banner),
    node('Row', [top, top + 20], '', node('Text', [top, top + 20], word)),
  ) + over;
const read = (source: string) => parseUiHierarchy(`<hierarchy>${source}</hierarchy>`, 'android');

/**
 * Counted from 0 in document order, element_0 is the List and element_2 the Row. With top at 60
 * the Row moves from 50–70 to 60–80, so the tap is dropped, while the List keeps its bounds and
 * the scroll stays.
 */
const tap: DeviceAction = { type: 'TAP', elementRef: 'element_2' };
const scroll: DeviceAction = { type: 'SCROLL', elementRef: 'element_0', direction: 'DOWN' };
const back: DeviceAction = { type: 'BACK' };
const dialog = node('Dialog', [30, 70], 'Delete all?');

test.each<[string, Parameters<typeof screen>[0], fitting: DeviceAction[]]>([
  ['a banner has changed', { banner: 'New' }, [tap, scroll, back]],
  ['the element holds something else', { word: 'Delete' }, [scroll, back]],
  ['the element has moved', { top: 60 }, [scroll, back]],
  ['something lies over it', { over: dialog }, []],
])('when %s, only what that does not touch is still done', async (_, change, fitting) => {
  const [before, now] = [await read(screen({})), await read(screen(change))];
  const fits = [tap, scroll, back].filter((action) => fitsChangedScreen(action, before, now));
  expect(fits).toEqual(fitting);
});
