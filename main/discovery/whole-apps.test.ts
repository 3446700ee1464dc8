/*
 * Explores the sample app once for each way it can be made, both times against the one site opened
 * here. The fixture checks the designs and what was kept; this test adds the taps.
 */
import { expect, test } from 'vitest';
import type { AppTraits } from '../../dev/devices/screen/app-traits.ts';
import { openExplorationSite } from '../../dev/test/exploration-site.ts';
import { exploreWholeApp } from './whole-app.fixture.ts';

const site = openExplorationSite();

test.each<Partial<AppTraits>>([{ madeWith: 'views' }, { madeWith: 'compose', listsBarsFirst: true }])(
  'explores the whole app made with $madeWith, and touches nothing risky',
  async (traits) => {
    const phone = await exploreWholeApp(site, traits);
    // It leads to a screen that the app protects.
    expect(phone.taps.filter((id) => id === 'open_member_card')).toHaveLength(1);
  },
);
