import { configure } from '@testing-library/react';
import { waitLimitMs } from './time-limits.ts';

configure({ asyncUtilTimeout: waitLimitMs });
