import { dalmuri } from '../common/sample-app.ts';
import type { Phone } from './adb/phones.ts';

export const pixel: Phone = { serial: '38201FDJH00A7K', model: 'Pixel 8', apps: [dalmuri] };
export const galaxy: Phone = { serial: 'R3CW40EXT8N', model: 'SM S921N', apps: [dalmuri] };
