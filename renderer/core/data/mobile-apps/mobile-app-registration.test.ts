import { expect, test } from 'vitest';
import { mobileAppRegistrationSchema } from './mobile-app-registration.ts';

test.for<[platform: 'ANDROID' | 'IOS', appIdentifier: string, launchActivity: string, fault?: string]>([
  ['ANDROID', 'com.example', ' .MainActivity '],
  ['ANDROID', 'com.example', 'com.example.Start$Page'],
  ['ANDROID', 'example', '', 'appIdentifier'],
  ['ANDROID', '4you.example', '', 'appIdentifier'],
  ['ANDROID', 'com.example', 'Main Activity', 'launchActivity'],
  ['IOS', 'example', ''],
  ['IOS', '4you.my-example', ''],
  ['IOS', 'my_example', '', 'appIdentifier'],
  ['IOS', 'com.example', '.MainActivity', 'launchActivity'],
])('%s app %s with activity "%s"', ([platform, appIdentifier, launchActivity, fault]) => {
  const app = { name: ' Shop ', platform, appIdentifier, launchActivity };
  const { data, error } = mobileAppRegistrationSchema.safeParse(app);
  expect(error?.issues.map(({ path }) => path[0])).toEqual(fault && [fault]);
  if (!fault) expect(data).toMatchObject({ name: 'Shop', launchActivity: launchActivity.trim() });
});
