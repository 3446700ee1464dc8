/*
 * Merges the message files into one flat object and derives the type of valid message keys from
 * it. A new file takes effect only when it is both imported and spread into the object. The files
 * share one key space: if two hold the same key, the one spread later wins silently, and a loop
 * over the result, as in the catalogs test, sees only that text. The satisfies clause makes the
 * compiler demand a string in each language for an entry, yet leaves the exact keys in the type.
 * It accepts an empty string, which is left to the test to find.
 */
import type { Language } from '../contracts/primitives.ts';
import adminAnalytics from './admin-analytics.json' with { type: 'json' };
import aiModelSelect from './ai-model-select.json' with { type: 'json' };
import androidHelpers from './android-helpers.json' with { type: 'json' };
import api from './api.json' with { type: 'json' };
import appDiscovery from './app-discovery.json' with { type: 'json' };
import auth from './auth.json' with { type: 'json' };
import caseScreens from './case-screens.json' with { type: 'json' };
import caseTree from './case-tree.json' with { type: 'json' };
import common from './common.json' with { type: 'json' };
import designCapture from './design-capture.json' with { type: 'json' };
import designs from './designs.json' with { type: 'json' };
import desktopAgent from './desktop-agent.json' with { type: 'json' };
import desktopAuth from './desktop-auth.json' with { type: 'json' };
import desktopDashboard from './desktop-dashboard.json' with { type: 'json' };
import desktopDevices from './desktop-devices.json' with { type: 'json' };
import desktopDiagnostics from './desktop-diagnostics.json' with { type: 'json' };
import desktopExecution from './desktop-execution.json' with { type: 'json' };
import desktopFrame from './desktop-frame.json' with { type: 'json' };
import desktopInspector from './desktop-inspector.json' with { type: 'json' };
import desktopInvite from './desktop-invite.json' with { type: 'json' };
import desktopIosSigning from './desktop-ios-signing.json' with { type: 'json' };
import desktopLogin from './desktop-login.json' with { type: 'json' };
import desktopLogo from './desktop-logo.json' with { type: 'json' };
import desktopMobileApps from './desktop-mobile-apps.json' with { type: 'json' };
import desktopNative from './desktop-native.json' with { type: 'json' };
import desktopReflection from './desktop-reflection.json' with { type: 'json' };
import desktopRelease from './desktop-release.json' with { type: 'json' };
import desktopRun from './desktop-run.json' with { type: 'json' };
import desktopScenario from './desktop-scenario.json' with { type: 'json' };
import desktopSecrets from './desktop-secrets.json' with { type: 'json' };
import desktopSettings from './desktop-settings.json' with { type: 'json' };
import desktopShell from './desktop-shell.json' with { type: 'json' };
import desktopTray from './desktop-tray.json' with { type: 'json' };
import desktopUpdate from './desktop-update.json' with { type: 'json' };
import desktopWeb from './desktop-web.json' with { type: 'json' };
import desktopWorker from './desktop-worker.json' with { type: 'json' };
import desktopWorkspace from './desktop-workspace.json' with { type: 'json' };
import deviceAutomationConsent from './device-automation-consent.json' with { type: 'json' };
import deviceConnection from './device-connection.json' with { type: 'json' };
import deviceConsent from './device-consent.json' with { type: 'json' };
import deviceInstall from './device-install.json' with { type: 'json' };
import deviceSelect from './device-select.json' with { type: 'json' };
import discoveryEngine from './discovery-engine.json' with { type: 'json' };
import discoveryError from './discovery-error.json' with { type: 'json' };
import discoveryPreparation from './discovery-preparation.json' with { type: 'json' };
import downloads from './downloads.json' with { type: 'json' };
import editor from './editor.json' with { type: 'json' };
import executionFailure from './execution-failure.json' with { type: 'json' };
import executionTargets from './execution-targets.json' with { type: 'json' };
import failureAnalysis from './failure-analysis.json' with { type: 'json' };
import figmaImport from './figma-import.json' with { type: 'json' };
import figmaPlugin from './figma-plugin.json' with { type: 'json' };
import flowChart from './flow-chart.json' with { type: 'json' };
import flowchart from './flowchart.json' with { type: 'json' };
import grid from './grid.json' with { type: 'json' };
import invitationPage from './invitation-page.json' with { type: 'json' };
import iosSessionFailure from './ios-session-failure.json' with { type: 'json' };
import legal from './legal.json' with { type: 'json' };
import localOutbox from './local-outbox.json' with { type: 'json' };
import mapping from './mapping.json' with { type: 'json' };
import milestones from './milestones.json' with { type: 'json' };
import mobileEvidence from './mobile-evidence.json' with { type: 'json' };
import modal from './modal.json' with { type: 'json' };
import nav from './nav.json' with { type: 'json' };
import notFound from './not-found.json' with { type: 'json' };
import notifications from './notifications.json' with { type: 'json' };
import profile from './profile.json' with { type: 'json' };
import project from './project.json' with { type: 'json' };
import projectAccess from './project-access.json' with { type: 'json' };
import projectScreens from './project-screens.json' with { type: 'json' };
import projectSelector from './project-selector.json' with { type: 'json' };
import projects from './projects.json' with { type: 'json' };
import realDeviceGuide from './real-device-guide.json' with { type: 'json' };
import rules from './rules.json' with { type: 'json' };
import runnerBatch from './runner-batch.json' with { type: 'json' };
import scenarioGeneration from './scenario-generation.json' with { type: 'json' };
import scenarioInheritance from './scenario-inheritance.json' with { type: 'json' };
import scenarioRefresh from './scenario-refresh.json' with { type: 'json' };
import scenarioValidation from './scenario-validation.json' with { type: 'json' };
import settings from './settings.json' with { type: 'json' };
import snapshots from './snapshots.json' with { type: 'json' };
import status from './status.json' with { type: 'json' };
import testPlans from './test-plans.json' with { type: 'json' };
import testRunners from './test-runners.json' with { type: 'json' };
import testcases from './testcases.json' with { type: 'json' };
import theme from './theme.json' with { type: 'json' };
import validation from './validation.json' with { type: 'json' };
import webCredentials from './web-credentials.json' with { type: 'json' };
import webExecution from './web-execution.json' with { type: 'json' };
import webLocalApproval from './web-local-approval.json' with { type: 'json' };
import webReview from './web-review.json' with { type: 'json' };
import workspace from './workspace.json' with { type: 'json' };

/** Every text of the application: a flat map from message key to its text in each language. */
export const catalogs = {
  ...adminAnalytics,
  ...aiModelSelect,
  ...androidHelpers,
  ...api,
  ...appDiscovery,
  ...auth,
  ...caseScreens,
  ...caseTree,
  ...common,
  ...designCapture,
  ...designs,
  ...desktopAgent,
  ...desktopAuth,
  ...desktopDashboard,
  ...desktopDevices,
  ...desktopDiagnostics,
  ...desktopExecution,
  ...desktopFrame,
  ...desktopInspector,
  ...desktopInvite,
  ...desktopIosSigning,
  ...desktopLogin,
  ...desktopLogo,
  ...desktopMobileApps,
  ...desktopNative,
  ...desktopReflection,
  ...desktopRelease,
  ...desktopRun,
  ...desktopScenario,
  ...desktopSecrets,
  ...desktopSettings,
  ...desktopShell,
  ...desktopUpdate,
  ...desktopWeb,
  ...desktopTray,
  ...desktopWorker,
  ...desktopWorkspace,
  ...deviceAutomationConsent,
  ...deviceConnection,
  ...deviceConsent,
  ...deviceInstall,
  ...deviceSelect,
  ...discoveryEngine,
  ...discoveryError,
  ...discoveryPreparation,
  ...downloads,
  ...editor,
  ...executionFailure,
  ...executionTargets,
  ...failureAnalysis,
  ...figmaImport,
  ...figmaPlugin,
  ...flowChart,
  ...flowchart,
  ...grid,
  ...invitationPage,
  ...iosSessionFailure,
  ...legal,
  ...localOutbox,
  ...mapping,
  ...milestones,
  ...mobileEvidence,
  ...modal,
  ...nav,
  ...notFound,
  ...notifications,
  ...profile,
  ...project,
  ...projectAccess,
  ...projectScreens,
  ...projectSelector,
  ...projects,
  ...realDeviceGuide,
  ...rules,
  ...runnerBatch,
  ...scenarioGeneration,
  ...scenarioInheritance,
  ...scenarioRefresh,
  ...scenarioValidation,
  ...settings,
  ...snapshots,
  ...status,
  ...testPlans,
  ...testRunners,
  ...testcases,
  ...theme,
  ...validation,
  ...webCredentials,
  ...webExecution,
  ...webLocalApproval,
  ...webReview,
  ...workspace,
} satisfies Record<string, Record<Language, string>>;

/**
 * The union follows the JSON files: a key added there becomes valid at once, and code that still
 * uses a removed or renamed key stops compiling where this type is required. It depends on
 * satisfies above. Were the object annotated as a Record with string keys instead, keyof would
 * give plain string and a misspelt key would pass the compiler. A member of the union is the full
 * flat key, such as auth.termsSuffix, not a path into nested objects.
 */
export type MessageKey = keyof typeof catalogs;
