import type { Locator } from 'playwright-core';
import { ask } from '../page/own-world.ts';
import type { PageWork } from '../page/page-element.ts';
import { actOnSingle } from './act-on-single.ts';
import { DrawnList } from './drawn-list.ts';
import { pressPastField } from './press-past-field.ts';
import { late, until } from './until.ts';

/** Chooses from a list as a user does. Most sites draw theirs themselves, and show it only when its field is pressed. */
export async function chooseOption(
  field: Locator,
  value: string,
  start: () => void,
  signal: AbortSignal,
): Promise<void> {
  if (await ask(field, isNative)) {
    start();
    await actOnSingle(field, () => field.selectOption(value), signal);
    return;
  }
  const list = new DrawnList(field, value);
  await until(async () => {
    if (await field.isDisabled()) throw late();
    await list.remember();
  }, signal);
  start();
  await pressPastField(field, () => list.open(), signal);
  const option = await until(() => list.findOption(), signal);
  // A second press would take the choice back in some lists.
  if (!(await list.isChosen(option))) await option.click();
  await until(async () => {
    if (!(await list.isDone(option))) throw late();
  }, signal);
  await list.close(option, signal);
}

const isNative: PageWork<undefined, boolean> = (element) =>
  (element.matches('label') ? element.control : element)?.localName === 'select';
