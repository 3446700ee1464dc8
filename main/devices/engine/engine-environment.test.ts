import { expect, test } from 'vitest';
import { engineEnvironment } from './engine-environment.ts';

test('npm installs all that drivers need, and finds Node.js, whatever the application was started with', () => {
  const environment = {
    PATH: '/shell',
    NPM_CONFIG_OMIT: 'dev',
    npm_config_production: 'true',
    NODE_ENV: 'production',
    ELECTRON_RUN_AS_NODE: '1',
    JAVA_HOME: '/java',
    ANDROID_HOME: '/sdk',
  };
  const host = { platform: 'darwin', environment, homeFolder: '/Users/mina' } as const;
  expect(engineEnvironment('/engine/drivers', host)).toEqual({
    PATH: '/shell:/usr/local/bin:/opt/homebrew/bin',
    NODE_ENV: 'development',
    npm_config_include: 'dev',
    APPIUM_HOME: '/engine/drivers',
    JAVA_HOME: '/java',
    ANDROID_HOME: '/sdk',
    ANDROID_SDK_ROOT: '/sdk',
  });
});

test('Node.js is found on Windows also when it was installed after the application had started', () => {
  const host = { platform: 'win32', environment: { Path: '/system', ProgramFiles: '/programs' } } as const;
  const environment = engineEnvironment('/engine/drivers', { ...host, homeFolder: '/mina' });
  expect(environment).toMatchObject({ PATH: '/system:/programs/nodejs' });
  // Only one of two spellings would count.
  expect(environment).not.toHaveProperty('Path');
});
