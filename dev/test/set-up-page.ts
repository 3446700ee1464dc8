import { configure } from '@testing-library/react';
import { waitLimitMs } from './time-limits.ts';

configure({ asyncUtilTimeout: waitLimitMs });

// The tests' browser lays nothing out and doesn't know what can be seen.
Element.prototype.checkVisibility ??= () => true;
