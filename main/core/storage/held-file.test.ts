import { expect, onTestFinished, test, vi } from 'vitest';
import { changeHeldFile, changeHeldFileSync } from './held-file.ts';

test.each([
  ['win32', 'EPERM', 3, true],
  ['win32', 'EBUSY', 3, true],
  ['win32', 'EACCES', 3, true],
  ['win32', 'ENOSPC', 1, false],
  ['linux', 'EPERM', 1, false],
] as const)(
  'on %s a file refused with %s %i times is changed: %s',
  async (platform, code, times, isChanged) => {
    vi.spyOn(process, 'platform', 'get').mockReturnValue(platform);
    onTestFinished(() => void vi.restoreAllMocks());
    const refuse = () => {
      let left: number = times;
      return () => {
        left -= 1;
        if (left >= 0) throw Object.assign(new Error(code), { code });
        return 'changed';
      };
    };
    const [one, other] = [refuse(), refuse()];
    if (isChanged) {
      expect(changeHeldFileSync(one)).toBe('changed');
      expect(await changeHeldFile(async () => other())).toBe('changed');
    } else {
      expect(() => changeHeldFileSync(one)).toThrow(code);
      await expect(changeHeldFile(async () => other())).rejects.toThrow(code);
    }
  },
);
