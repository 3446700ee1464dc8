/*
 * Builds an Electron main process from the application's own window, consent service and
 * questions, with fixed data in place of a server and real devices. Requests from the page arrive
 * on the channels registered at the end, go to the consent service or straight to the questions,
 * and the decision travels back as the reply. One activity object is shared by the window, the
 * questions and the login handlers. The handlers are registered before the window is created, so
 * the page cannot ask too early.
 */
import { join } from 'node:path';
import { app, ipcMain } from 'electron';
import { HostActivity } from '../../main/core/activity/host-activity.ts';
import { AutomationConsentService } from '../../main/core/consent/automation-consent-service.ts';
import { createConfirmAutomationConsent } from '../../main/core/consent/confirm-automation-consent.ts';
import { createConsentQuestions } from '../../main/core/consent/consent-questions.ts';
import { handleTrusted } from '../../main/host/handlers/handle-trusted.ts';
import { createOpenConsentWindow } from '../../main/host/shell/consent-window.ts';
import { MainWindow } from '../../main/host/shell/main-window.ts';
import { ExportDownload } from '../../main/host/windows/export-download.ts';
import { pageAddress } from '../../main/host/windows/page-address.ts';
import { comesFromPage } from '../../main/host/windows/sender-check.ts';
import type { DeviceInfo } from '../../shared/contracts/devices/device-info.ts';
import { WebEnvironment } from '../../shared/contracts/web-runs/web-environment.ts';

/*
 * The application's own questions over a page that can ask them, with devices and an account that are always
 * there. Beginning a login, starting and stopping a web run do no more than what matters to a question.
 */
const dist = join(import.meta.dirname, '../../dist');
const mainPage = new URL('../../dev/shell/fixture/page.html', import.meta.url).href;
const bridgeScript = join(dist, 'bridge/bridge.cjs');

const devices: DeviceInfo[] = [
  { deviceId: 'emulator-5554', platform: 'android', model: 'Pixel 9', status: 'READY', isRealDevice: false },
];
const apps = [{ id: 'app-1', name: 'Dalmuri Market' }];
/**
 * The sample goes through the real schema, so the program stops here with an error if the two no
 * longer agree.
 */
const environment = WebEnvironment.parse({
  schemaVersion: 1,
  id: 'env-staging',
  version: 3,
  name: 'Staging',
  kind: 'STAGING',
  baseUrl: 'https://shop.staging.dalmuri.example',
  allowedOrigins: ['https://shop.staging.dalmuri.example', 'http://printer.dalmuri.example:8631'],
});

const activity = new HostActivity();
const mainWindow = new MainWindow({
  pageAddress: mainPage,
  bridgeScript,
  icon: '',
  localizedText: () => '',
  exportDownload: new ExportDownload(),
  activity,
  beginQuit: () => {},
  onShown: () => {},
});
/**
 * The patience can be set from outside: PATIENCE_MS=500 is passed on as 500. If it is unset,
 * Number gives NaN, and for 0 it gives 0; both become undefined.
 */
const questions = createConsentQuestions({
  activity,
  openConsentWindow: createOpenConsentWindow({
    mainWindow,
    bridgeScript,
    addressOf: (page) => pageAddress(page, join(dist, 'renderer'), undefined),
    patienceMs: Number(process.env.PATIENCE_MS) || undefined,
  }),
  readLanguage: () => 'en',
});
/**
 * The account and the device list are the same at each request, and any call to the API is
 * answered with the one app, whatever it asks for.
 */
const consentService = new AutomationConsentService({
  readAccount: async () => ({ userId: 'emma', serverUrl: 'https://one.example' }),
  deviceBridge: { listDevices: async () => devices },
  confirm: createConfirmAutomationConsent({
    auth: { requestApi: async () => ({ status: 200, data: { data: apps }, headers: {} }) },
    confirmDeviceWork: questions.confirmDeviceWork,
  }),
});

const idleRun = {
  status: 'IDLE',
  projectId: null,
  runId: null,
  errorCode: null,
  cleanupConfirmed: true,
} as const;
/**
 * Starting and stopping are separate requests, so the controller is kept outside both. A stop
 * before the first start aborts this one, which nothing listens to.
 */
let run = new AbortController();

void app.whenReady().then(() => {
  // The page is read from mainWindow at each request and not now, as the window is created only
  // after this registration.
  handleTrusted(ipcMain, (origin) => comesFromPage(origin, mainWindow.page, mainPage), {
    'automation:request-consent': (request) => consentService.request(request),
    'auth:start-login': () => {
      activity.loginInProgress = true;
      // The promise never settles, so the login stays in progress until it is cancelled.
      // Cancelling only resets the flag.
      return new Promise(() => {});
    },
    'auth:cancel-login': () => {
      activity.loginInProgress = false;
    },
    'web-run:start': async () => {
      // An aborted signal stays aborted. Without a new controller, a start that follows a stop
      // would be cancelled from the outset.
      run = new AbortController();
      // The two origins show the two reasons for asking: the shop is used for the first time and
      // has two addresses, while the printer is known and has a new one.
      const [first = '', second = ''] = environment.allowedOrigins;
      const isAllowed = await questions.confirmLocalAddresses(
        [
          { origin: first, addresses: ['10.20.0.14', 'fd00:0:0:0:0:0:0:14'], reason: 'FIRST_USE' },
          { origin: second, addresses: ['192.168.0.31'], reason: 'NEW_ADDRESS' },
        ],
        run.signal,
        environment,
      );
      return isAllowed ? idleRun : { ok: false, errorCode: 'LOCAL_APPROVAL_INVALID' };
    },
    'web-run:stop': () => {
      // Aborts the signal that was handed to the open question, so a question need not wait for a
      // person once its run is stopped.
      run.abort();
      return idleRun;
    },
  });
  mainWindow.create();
});
// macOS sends this when the application is chosen in the Dock, which is the way back to a hidden
// window.
app.on('activate', () => mainWindow.show());
app.on('before-quit', () => {
  // Electron sends before-quit before it closes any window, so the flag is already set when the
  // close events arrive.
  activity.isQuitting = true;
});
