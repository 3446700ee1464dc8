import { join } from 'node:path';
import { expect, onTestFinished } from 'vitest';
import { type Application, openApplication, type StartOptions } from './application.ts';

const pictures = join(import.meta.dirname, '../../test-results');

/**
 * Starts the application for a journey. Started within a test, it ends with that test and leaves a picture when
 * the test failed; what is started for several tests, in `beforeAll`, is theirs to stop.
 */
export async function startApplication(options?: StartOptions): Promise<Application> {
  const application = await openApplication(options);
  const { currentTestName } = expect.getState();
  if (!currentTestName) return application;
  onTestFinished(async ({ task }) => {
    const hasFailed = task.result?.state === 'fail';
    if (hasFailed) {
      const path = join(pictures, `${currentTestName.replace(/[^\p{L}\p{N}]+/gu, '-')}.png`);
      await application.page.screenshot({ path, timeout: 5000 }).catch(() => {});
      console.error(`The window at the end of the failed test: ${path}`);
    }
    // Where a test fails the application may hang.
    await application.stop(hasFailed ? 'kill' : 'quit');
  });
  return application;
}
