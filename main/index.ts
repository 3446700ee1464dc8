import './host/shell/prepare-shell.ts';

import { app, ipcMain, net, powerMonitor, powerSaveBlocker, safeStorage, session, shell } from 'electron';
import { product } from '../shared/product.ts';
import { DeviceUse } from './core/activity/device-use.ts';
import { HostActivity } from './core/activity/host-activity.ts';
import { createOperationQueue } from './core/activity/operation-queue.ts';
import { AgentRegistry } from './core/agent/agent-registry.ts';
import { openAgentStores } from './core/agent/agent-stores.ts';
import { readCurrentAccount } from './core/agent/current-account.ts';
import { createEnsureAgentProject } from './core/agent/ensure-agent-project.ts';
import { DesktopAuth } from './core/auth/desktop-auth.ts';
import { AutomationConsentService } from './core/consent/automation-consent-service.ts';
import { createConfirmAutomationConsent } from './core/consent/confirm-automation-consent.ts';
import { createConsentQuestions } from './core/consent/consent-questions.ts';
import { createConsumeInspectorConsent } from './core/consent/consume-inspector-consent.ts';
import { WorkerConsent } from './core/consent/worker-consent.ts';
import { sendOutsideBy } from './core/http/outside-fetch.ts';
import { findRoutesBy } from './core/http/outside-route.ts';
import { osCipher } from './core/storage/os-cipher.ts';
import { openSecureStore } from './core/storage/secure-json-store.ts';
import { IosSigningService } from './core/vaults/ios-signing-service.ts';
import { MobileSecretService } from './core/vaults/mobile-secret-service.ts';
import { DesignCaptureService } from './devices/design-capture/design-capture-service.ts';
import { createDeviceEngine } from './devices/device-engine.ts';
import { createAndroidHelperBaselines } from './devices/helper-baselines/create-android-helper-baselines.ts';
import { createAndroidSessionPreparation } from './devices/helper-baselines/create-android-session-preparation.ts';
import { createMobileRunEngine } from './devices/mobile-run-engine.ts';
import { adoptLoginShell } from './devices/tools/login-shell.ts';
import { createDiscoveryEngine } from './discovery/discovery-engine.ts';
import { DiscoveryAttentionNotifier } from './host/attention/discovery-attention-notifier.ts';
import { watchDiscovery } from './host/attention/watch-discovery.ts';
import { createHandlers } from './host/handlers/create-handlers.ts';
import { createDiscoveryRunChecks } from './host/handlers/discovery-run-checks.ts';
import { handleTrusted } from './host/handlers/handle-trusted.ts';
import { DiscardQuestion } from './host/lifecycle/discard-question.ts';
import { keepAwakeForWork } from './host/lifecycle/keep-awake.ts';
import { SessionChanges } from './host/lifecycle/session-changes.ts';
import { Shutdown } from './host/lifecycle/shutdown.ts';
import { emergencyStopAll } from './host/lifecycle/stop-runs.ts';
import { UpdateInstallation } from './host/lifecycle/update-installation.ts';
import { createDesktopServices } from './host/services/desktop-services.ts';
import { DiscoveryIpcGuard } from './host/services/discovery-ipc-guard.ts';
import { hasUnfinishedWork } from './host/services/has-unfinished-work.ts';
import { locateApplicationFiles } from './host/shell/application-files.ts';
import { installApplicationMenu } from './host/shell/application-menu.ts';
import { createAttentionEffects } from './host/shell/attention-effects.ts';
import { createOpenConsentWindow } from './host/shell/consent-window.ts';
import { createAskOverMainWindow } from './host/shell/create-ask-over-main-window.ts';
import { decodePicture } from './host/shell/decode-picture.ts';
import { endFailedStart } from './host/shell/failed-start.ts';
import { createLocalizedText, languageOfLocale } from './host/shell/localized-text.ts';
import { LostDataNotice } from './host/shell/lost-data-notice.ts';
import { MainWindow } from './host/shell/main-window.ts';
import { loadPlatformUpdater } from './host/shell/platform-updater.ts';
import { acquireSingleInstanceLock, makeRoomForUpdate } from './host/shell/single-instance.ts';
import { createTray } from './host/shell/tray.ts';
import { watchDownloads } from './host/shell/watch-downloads.ts';
import { acknowledgeUpdateLaunch } from './host/updates/acknowledge-update-launch.ts';
import { MacReleaseInstaller } from './host/updates/mac-release-installer.ts';
import { macUpdates, platformUpdates } from './host/updates/update-facility.ts';
import { UpdateManager } from './host/updates/update-manager.ts';
import { ExportDownload } from './host/windows/export-download.ts';
import { comesFromPage } from './host/windows/sender-check.ts';
import { createWebRunEngine } from './web-runs/web-run-engine.ts';

// The name decides where the user's data lies, so it is set before the first store is opened.
app.setName(product.name);
if (process.platform === 'win32') app.setAppUserModelId(product.bundleId);
const files = locateApplicationFiles(import.meta.dirname);
const installed = {
  version: app.getVersion(),
  executable: app.getPath('exe'),
  userData: app.getPath('userData'),
};
const secureFolder = {
  path: installed.userData,
  cipher: osCipher(safeStorage),
  onLost: (fileName: string) => lostDataNotice.add(fileName),
};

// The shell has no network before it is ready.
sendOutsideBy((request, options) =>
  app.whenReady().then(() => net.fetch(request as string | Request, options)),
);
findRoutesBy((address) => app.whenReady().then(() => session.defaultSession.resolveProxy(address)));

const activity = new HostActivity();
const enqueue = createOperationQueue();
const localizedText = createLocalizedText(() => app.getLocale());

const auth = new DesktopAuth({
  store: openSecureStore(secureFolder, 'desktop-session.enc'),
  openBrowser: (address) => shell.openExternal(address),
  environmentOrigin: process.env.VOSTREL_SERVER_URL,
  readPackageDescription: app.isPackaged ? files.readPackageDescription : undefined,
});

const exportDownload = new ExportDownload();
const mainPage = files.addressOf('index');
const mainWindow = new MainWindow({
  ...files,
  pageAddress: mainPage,
  localizedText,
  exportDownload,
  activity,
  beginQuit: () => shutdown.beginQuit(),
  onShown: () => void lostDataNotice.show(),
});
const lostDataNotice = new LostDataNotice({ mainWindow, localizedText });
const askOverMainWindow = createAskOverMainWindow(mainWindow);
const consentQuestions = createConsentQuestions({
  activity,
  openConsentWindow: createOpenConsentWindow({ ...files, mainWindow }),
  readLanguage: () => languageOfLocale(app.getLocale()),
});

const { VOSTREL_ANDROID_REPOSITORY, VOSTREL_AUTOMATION_PORT } = process.env;
const devices = createDeviceEngine({
  ...installed,
  // Only in development: these addresses decide which programs are installed and talked to.
  ...(!app.isPackaged && {
    androidRepository: VOSTREL_ANDROID_REPOSITORY,
    automationPort: VOSTREL_AUTOMATION_PORT ? Number(VOSTREL_AUTOMATION_PORT) : undefined,
  }),
});
const { automationServer, deviceBridge } = devices;
const deviceUse = new DeviceUse({
  isDiscoveryBusy: () => discovery.discoveryController.usesDevice(),
  workerStatus: () => mobileRuns.jobWorker.getState().status,
});
const consentService = new AutomationConsentService({
  readAccount: () => readCurrentAccount(auth),
  deviceBridge,
  confirm: createConfirmAutomationConsent({ auth, confirmDeviceWork: consentQuestions.confirmDeviceWork }),
});
const agentStores = openAgentStores(secureFolder);
const agentRegistry = new AgentRegistry({
  ...agentStores,
  auth,
  os: `${process.platform}-${process.arch}`,
  appVersion: installed.version,
});
const iosSigningVault = new IosSigningService({
  auth,
  store: openSecureStore(secureFolder, 'ios-signing.enc', { durable: true }),
});
const readIosSigning = iosSigningVault.resolve.bind(iosSigningVault);
const consumeInspectorConsent = createConsumeInspectorConsent({ deviceBridge, consentService });
const mobileSecretVault = new MobileSecretService({
  auth,
  store: openSecureStore(secureFolder, 'mobile-qa-secrets.enc', { durable: true }),
});
const workerConsent = new WorkerConsent();
const mobileRuns = createMobileRunEngine({
  ...installed,
  artifactCipher: secureFolder.cipher,
  onLost: secureFolder.onLost,
  auth,
  workerConsent,
  mobileSecretVault,
  currentEngine: () => automationEngine,
  agentRegistry,
  deviceBridge,
  deviceUse,
  consumeInspectorConsent,
  readIosSigning,
  automationServer,
});
const discovery = createDiscoveryEngine({
  secureFolder,
  auth,
  agentRegistry,
  consentService,
  deviceBridge,
  deviceUse,
  decodePicture,
  readIosSigning,
  automationServer,
});
const engines = {
  ...devices,
  ...mobileRuns,
  ...discovery,
  androidHelperBaselines: createAndroidHelperBaselines({
    activity,
    auth,
    secureFolder,
    deviceBridge,
    currentEngine: () => automationEngine,
    isDeviceAutomationBusy: () => deviceUse.isRefused('automationIdle'),
    askOverMainWindow,
  }),
  consentService,
  designCapture: new DesignCaptureService({
    auth,
    agentRegistry,
    consentService,
    deviceBridge,
    deviceUse,
    automationServer,
    decodePicture,
    readIosSigning,
  }),
  consumeInspectorConsent,
  agentRegistry,
  ensureAgentProject: createEnsureAgentProject({
    registry: agentRegistry,
    auth,
    agentName: `${product.name} Desktop (${process.platform})`,
    isLocallyBusy: () => deviceUse.isRefused('exclusiveUse'),
    hasUnfinishedWork: (agent): boolean => hasUnfinishedWork(services, agent),
  }),
  iosSigningVault,
  mobileSecretVault,
};
const desktopServices = createDesktopServices({ ...engines, deviceUse, workerConsent });
const webRuns = createWebRunEngine({
  ...files,
  ...engines,
  secureFolder,
  auth,
  deviceUse,
  // Only in development: a packaged application always uses the installed Google Chrome.
  browserPath: app.isPackaged ? undefined : process.env.VOSTREL_WEB_BROWSER,
});
const updateManager = new UpdateManager({
  ...engines,
  ...webRuns,
  auth,
  desktopServices,
  agentStores,
  secureFolder,
  clearPageCache: () => session.defaultSession.clearCache(),
  currentVersion: installed.version,
  isPackaged: app.isPackaged,
  connectUpdates:
    process.platform === 'darwin'
      ? macUpdates(new MacReleaseInstaller({ ...installed, ...files, quit: () => app.quit() }))
      : platformUpdates(loadPlatformUpdater, () => makeRoomForUpdate(app)),
});
let automationEngine = devices.createAutomationEngine();
const services = {
  ...engines,
  ...webRuns,
  activity,
  enqueue,
  auth,
  deviceUse,
  desktopServices,
  updateManager,
  currentEngine: () => automationEngine,
};

const discoveryGuard = new DiscoveryIpcGuard({
  ...services,
  ...createDiscoveryRunChecks(services),
  available: () => !activity.isBusy,
});
const sessionChanges = new SessionChanges({
  ...services,
  discoveryGuard,
  notifyPage: () => mainWindow.send('auth:session-invalidated'),
});
auth.onSessionInvalidated = () => sessionChanges.afterInvalidation();

const discardQuestion = new DiscardQuestion({
  activity,
  localizedText,
  askOverMainWindow,
  showMainWindow: () => mainWindow.show(),
});
const shutdown = new Shutdown({ ...services, discardQuestion, quitShell: () => app.quit() });
const updateInstallation = new UpdateInstallation({ ...services, discardQuestion, shutdown });
updateManager.onDownloaded = () => updateInstallation.installWhenIdle();
updateManager.onInstallError = () => {
  // Somebody may have started the application again meanwhile.
  if (!app.requestSingleInstanceLock()) return app.quit();
  // The quit had already stopped the engine for good.
  automationEngine = devices.createAutomationEngine();
  shutdown.abandon();
  mainWindow.show();
};

const isFirstInstance = acquireSingleInstanceLock(app, () => mainWindow.bringForward());

let isSystemEnding = false;
powerMonitor.on('shutdown', () => {
  isSystemEnding = true;
  void shutdown.beginQuit();
});
app.on('before-quit', (event) => {
  // An application that refuses to quit now would interrupt the user's shutdown or log-out.
  if (!isFirstInstance || shutdown.canQuit || isSystemEnding) return;
  event.preventDefault();
  void shutdown.askAndQuit();
});
app.on('window-all-closed', () => {
  if (process.platform !== 'darwin' && activity.isQuitting) app.quit();
});
if (isFirstInstance) void app.whenReady().then(onAppReady).catch(endFailedStart);
else app.quit();

async function onAppReady(): Promise<void> {
  // The keychain may hold the application up with a question, which must not pass for a broken version.
  await acknowledgeUpdateLaunch({ ...installed, isPackaged: app.isPackaged });
  if (app.isPackaged) void adoptLoginShell();

  // A Linux session ends its programs with a signal and waits for no answer to a question. Before the shell is ready,
  // its own handlers would take the place of these.
  for (const signal of ['SIGHUP', 'SIGINT', 'SIGTERM']) {
    process.on(signal, () => {
      void shutdown.beginQuit();
      app.quit();
    });
  }

  services.setAndroidSessionPreparation(createAndroidSessionPreparation(services));
  services.webRunService.setConfirmation(consentQuestions.confirmLocalAddresses);
  void services.webRunService.recover().catch(() => {});

  const attention = createAttentionEffects({ ...services, mainWindow, localizedText });
  app.on('will-quit', watchDiscovery(new DiscoveryAttentionNotifier(attention), services));

  const endKeepingAwake = keepAwakeForWork(services, () => {
    const blocker = powerSaveBlocker.start('prevent-app-suspension');
    return () => powerSaveBlocker.stop(blocker);
  });
  app.on('will-quit', endKeepingAwake);

  const menuOptions = {
    localizedText,
    showMainWindow: () => mainWindow.show(),
    quit: () => void shutdown.askAndQuit(),
  };
  installApplicationMenu({ ...menuOptions, icon: files.icon, closeMainWindow: () => mainWindow.close() });
  handleTrusted(
    ipcMain,
    (origin) => comesFromPage(origin, mainWindow.page, mainPage),
    createHandlers({
      ...services,
      discoveryGuard,
      sessionChanges,
      exportDownload,
      shutdown,
      updateInstallation,
      version: installed.version,
    }),
  );
  await deviceBridge.initializeRunner();

  watchDownloads(session.defaultSession, activity);
  mainWindow.create();
  createTray({
    ...menuOptions,
    image: files.trayImage,
    emergencyStop: () => void stopFromTray(),
  });
  app.on('activate', () => mainWindow.show());
}

async function stopFromTray(): Promise<void> {
  const { success } = await emergencyStopAll(services);
  if (!success) mainWindow.show();
  mainWindow.send('runner:emergency-stop-ended', success);
}
