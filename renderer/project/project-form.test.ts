import { expect, test } from 'vitest';
import { projectFormSchema } from './project-form.ts';

const form = {
  title: 'Tickets',
  description: '',
  platforms: ['WEB'],
  webUrl: 'https://tickets.example',
  androidPackage: '',
  iosBundleId: '',
  logo: null,
};
const logo = (bytes: number, type = 'image/png') => new File([new Uint8Array(bytes)], 'logo', { type });
const fiveMegabytes = 5 * 1024 * 1024;

test.each([
  [{}, []],
  [{ title: ' '.repeat(200) }, ['title: api.error.project.nameRequired']],
  [{ platforms: [] }, ['platforms: desktopWorkspace.platformsRequired']],
  [{ webUrl: '' }, ['webUrl: api.error.project.webUrlInvalid']],
  [{ webUrl: 'https://me@tickets.example' }, ['webUrl: api.error.project.webUrlInvalid']],
  [
    { platforms: ['ANDROID', 'IOS'], webUrl: 'left over', androidPackage: 'app', iosBundleId: 'a_b' },
    [
      'androidPackage: api.error.project.androidPackageInvalid',
      'iosBundleId: api.error.project.iosBundleIdInvalid',
    ],
  ],
  [{ logo: logo(fiveMegabytes) }, []],
  [{ logo: logo(fiveMegabytes + 1) }, ['logo: ']],
  [{ logo: logo(0) }, ['logo: ']],
  [{ logo: logo(10, 'image/svg+xml') }, ['logo: ']],
])('registration of %j', (change, faults) => {
  const issues = projectFormSchema.safeParse({ ...form, ...change }).error?.issues ?? [];
  expect(issues.map(({ path, message }) => `${path}: ${path[0] === 'logo' ? '' : message}`)).toEqual(faults);
});
