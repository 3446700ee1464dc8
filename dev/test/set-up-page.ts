import { configure } from '@testing-library/react';
import { afterEach } from 'vitest';
import { waitLimitMs } from './time-limits.ts';

configure({
  asyncUtilTimeout: waitLimitMs,
  // What is only read out often repeats a text that is seen.
  defaultIgnore: 'script, style, .vostrel-announcements *',
});

// News that come late would be met by the next test.
afterEach(() => document.querySelector('.vostrel-announcements')?.remove());

// The tests' browser lays nothing out and doesn't know what can be seen.
Element.prototype.checkVisibility ??= () => true;
