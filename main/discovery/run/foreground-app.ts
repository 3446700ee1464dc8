import type { CommandOptions } from '../../devices/webdriver/appium-connection.ts';
import type { WebDriverClient } from '../../devices/webdriver/webdriver-client.ts';

type AppReader = Pick<WebDriverClient, 'getDeviceBinding' | 'getCurrentAppPackage' | 'getCurrentIosBundleId'>;

/** Package or bundle id of the app that the device shows. */
export const readForegroundApp = (driver: AppReader, options: CommandOptions): Promise<string> =>
  driver.getDeviceBinding().platform === 'ios'
    ? driver.getCurrentIosBundleId(options)
    : driver.getCurrentAppPackage(options);
