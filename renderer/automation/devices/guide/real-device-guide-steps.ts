/*
 * Describes the guide's steps as plain data: which texts appear, in which order and in what kind
 * of block. Small builders derive the catalogue keys from short paths, so the table at the end
 * holds only structure and no wording. The components render this data without knowing any single
 * step.
 */
import type { MessageKey } from '../../../../shared/catalogs/catalogs.ts';
import type { MobilePlatform } from '../../../../shared/contracts/primitives.ts';

/**
 * The fields tell the shapes apart: one text has `key`, a list has `keys`, and a trouble block has
 * a title and further blocks.
 */
export type GuideBlock =
  | { kind: 'heading' | 'text' | 'tip' | 'check'; key: MessageKey }
  | { kind: 'ordered' | 'bullets'; keys: MessageKey[] }
  | { kind: 'trouble'; title: MessageKey; blocks: GuideBlock[] };

/**
 * The id becomes part of an element id on the page, so it has to be unique across platforms.
 */
export type GuideStep = { id: string; title: MessageKey; summary: MessageKey; details: GuideBlock[] };

/** How often the devices are listed anew while somebody follows the guide. */
export const REAL_DEVICE_GUIDE_REFRESH_MS = 5000;

/**
 * The cast hides a mistyped path from the compiler. For the steps, the test beside this file
 * compares the resulting keys with the catalogue.
 */
const keyOf = (path: string) => `realDeviceGuide.${path}` as MessageKey;

const line = (kind: 'heading' | 'text' | 'tip' | 'check', path: string): GuideBlock => ({
  kind,
  key: keyOf(path),
});

/** The texts of a list are numbered from 1. */
const list = (kind: 'ordered' | 'bullets', path: string, length: number): GuideBlock => ({
  kind,
  keys: Array.from({ length }, (_, index) => keyOf(`${path}.${index + 1}`)),
});

/**
 * The title's key is derived from the path, but the blocks inside need their full paths.
 */
const trouble = (path: string, ...blocks: GuideBlock[]): GuideBlock => ({
  kind: 'trouble',
  title: keyOf(`${path}.title`),
  blocks,
});

/**
 * Each further argument is one step, and its position gives the number. The second one for 'ios'
 * gets the id `ios-2` and the title key `realDeviceGuide.ios.step2.title`, so moving a step also
 * changes the texts it shows.
 */
const steps = (platform: MobilePlatform, ...details: GuideBlock[][]): GuideStep[] =>
  details.map((blocks, index) => ({
    id: `${platform}-${index + 1}`,
    title: keyOf(`${platform}.step${index + 1}.title`),
    summary: keyOf(`${platform}.step${index + 1}.summary`),
    details: blocks,
  }));

/**
 * The numbers are the counts of texts in the catalogue: `list('ordered', 'ios.step2', 2)` yields
 * `realDeviceGuide.ios.step2.1` and `realDeviceGuide.ios.step2.2`. Whoever adds or removes a text
 * there has to change the count here.
 */
export const REAL_DEVICE_GUIDE_STEPS: Record<MobilePlatform, GuideStep[]> = {
  android: steps(
    'android',
    [
      line('heading', 'android.step1.samsung'),
      list('ordered', 'android.step1.samsung', 4),
      line('heading', 'android.step1.other'),
      list('ordered', 'android.step1.other', 2),
      line('tip', 'android.step1.tip'),
      line('check', 'android.step1.check'),
    ],
    [
      list('ordered', 'android.step2', 3),
      trouble(
        'android.step2.trouble',
        line('text', 'android.step2.trouble.description'),
        list('ordered', 'android.step2.trouble', 4),
        line('tip', 'android.step2.trouble.tip1'),
        line('tip', 'android.step2.trouble.tip2'),
      ),
    ],
    [list('bullets', 'android.step3', 2)],
    [
      list('ordered', 'android.step4', 2),
      line('tip', 'android.step4.tip'),
      trouble('android.step4.trouble', list('bullets', 'android.step4.trouble', 3)),
    ],
  ),
  ios: steps(
    'ios',
    [list('bullets', 'ios.step1', 2)],
    [list('ordered', 'ios.step2', 2), trouble('ios.step2.trouble', list('bullets', 'ios.step2.trouble', 2))],
    [
      list('ordered', 'ios.step3', 4),
      trouble('ios.step3.trouble', line('text', 'ios.step3.trouble.description')),
    ],
    [list('ordered', 'ios.step4', 2)],
    [line('tip', 'ios.step5.tip'), list('ordered', 'ios.step5', 2)],
  ),
};
