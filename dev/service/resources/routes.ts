import type { Route } from '../core/routes.ts';
import { aiAnalysisRoutes } from './ai/analysis.ts';
import { creditEstimateRoute } from './ai/credits.ts';
import { aiDraftRoutes } from './ai/drafts.ts';
import { agentDeviceRoutes } from './automation/agent-devices.ts';
import { agentRoutes } from './automation/agents.ts';
import { aiTraceRoute } from './automation/discovery/ai-traces.ts';
import { assetApplyRoute } from './automation/discovery/assets/apply.ts';
import { assetChunkRoutes } from './automation/discovery/assets/chunks.ts';
import { assetFinishRoutes } from './automation/discovery/assets/finish.ts';
import { assetPlanRoute } from './automation/discovery/assets/plan.ts';
import { decisionRoutes } from './automation/discovery/decisions.ts';
import { interactionRoutes } from './automation/discovery/interactions.ts';
import { modelRoutes } from './automation/discovery/models.ts';
import { observationRoutes } from './automation/discovery/observations.ts';
import { reservationRoutes } from './automation/discovery/reservations.ts';
import { resumeRoutes } from './automation/discovery/resume.ts';
import { runEndRoutes } from './automation/discovery/run-end.ts';
import { sessionRoutes as explorationSessionRoutes } from './automation/discovery/sessions.ts';
import { inspectSessionRoutes } from './automation/inspect-sessions.ts';
import { mobileAppRoutes } from './automation/mobile-apps.ts';
import { agentReportRoutes } from './automation/runs/agent-reports.ts';
import { artifactRoutes } from './automation/runs/artifacts.ts';
import { claimRoute } from './automation/runs/claims.ts';
import { failureAnalysisRoutes } from './automation/runs/failure-analysis.ts';
import { reflectResultRoutes } from './automation/runs/reflect-result.ts';
import { mobileRunRoutes } from './automation/runs/runs.ts';
import { scenarioMappingRoutes } from './automation/scenario-mappings.ts';
import { scenarioGenerationRoutes } from './automation/scenarios/generations.ts';
import { scenarioRefreshRoutes } from './automation/scenarios/refresh.ts';
import { scenarioRoutes } from './automation/scenarios/scenarios.ts';
import { validationRoutes } from './automation/scenarios/validation.ts';
import { validationInheritanceRoutes } from './automation/scenarios/validation-inheritance.ts';
import { aiDesignConnectionRoutes } from './designs/ai-design-connections.ts';
import { designAssignmentRoutes } from './designs/design-assignments.ts';
import { designConnectionRoutes } from './designs/design-connections.ts';
import { designDeletionRoutes } from './designs/design-deletion.ts';
import { designRoutes } from './designs/designs.ts';
import { figmaPairingRoutes } from './designs/figma-pairings.ts';
import { flowChartRoutes } from './designs/flow-charts.ts';
import { ruleEditorRoutes } from './designs/rule-editor.ts';
import { ruleGroupRoutes } from './designs/rule-groups.ts';
import { ruleRoutes } from './designs/rules.ts';
import { snapshotRoutes } from './designs/snapshots.ts';
import { tagRoutes } from './designs/tags.ts';
import { fileRoutes } from './files.ts';
import { holidayRoutes } from './holidays.ts';
import { memoRoutes } from './milestones/memos.ts';
import { milestoneRoutes } from './milestones/milestones.ts';
import { stepResultRoutes } from './milestones/step-results.ts';
import { testPlanRoutes } from './milestones/test-plans.ts';
import { testRecordRoutes } from './milestones/test-records.ts';
import { testRunnerRoutes } from './milestones/test-runners.ts';
import { objectStoreRoute } from './object-store.ts';
import { billingRoutes } from './projects/billing.ts';
import { creditRoutes } from './projects/billing-credits.ts';
import { subscriptionRoutes } from './projects/billing-subscription.ts';
import { invitationRoutes } from './projects/invitations.ts';
import { memberRoutes } from './projects/members.ts';
import { projectExportRoutes } from './projects/project-export.ts';
import { projectLogoRoutes } from './projects/project-logo.ts';
import { projectRoutes } from './projects/projects.ts';
import { readModelRoutes } from './read-models.ts';
import { sessionRoutes } from './session.ts';
import { signInPage } from './sign-in-page.ts';
import { sectionRoutes } from './test-cases/sections.ts';
import { testCaseCodeRoutes } from './test-cases/test-case-code.ts';
import { testCaseTreeRoutes } from './test-cases/test-case-tree.ts';
import { testCaseRoutes } from './test-cases/test-cases.ts';
import { uploadRoutes } from './uploads.ts';
import { webEvidenceRoutes } from './web-automation/evidence.ts';
import { localTargetRoutes } from './web-automation/local-targets.ts';
import { webReviewRoutes } from './web-automation/review/reviews.ts';
import { computerRunRoutes } from './web-automation/runs/computer-runs.ts';
import { webRunRoutes } from './web-automation/runs/runs.ts';
import { webScriptGenerationRoutes } from './web-automation/scripts/generations.ts';
import { webExecutionSetupRoutes } from './web-automation/setup.ts';

/** Everything the service answers, one list for each resource. */
export const routes: Route[] = [
  signInPage,
  sessionRoutes,
  uploadRoutes,
  objectStoreRoute,
  fileRoutes,
  projectRoutes,
  projectLogoRoutes,
  projectExportRoutes,
  memberRoutes,
  invitationRoutes,
  billingRoutes,
  subscriptionRoutes,
  creditRoutes,
  tagRoutes,
  designRoutes,
  designDeletionRoutes,
  designConnectionRoutes,
  aiDesignConnectionRoutes,
  designAssignmentRoutes,
  figmaPairingRoutes,
  ruleRoutes,
  ruleGroupRoutes,
  ruleEditorRoutes,
  testCaseRoutes,
  testCaseCodeRoutes,
  sectionRoutes,
  testCaseTreeRoutes,
  aiDraftRoutes,
  aiAnalysisRoutes,
  creditEstimateRoute,
  milestoneRoutes,
  testPlanRoutes,
  testRunnerRoutes,
  testRecordRoutes,
  stepResultRoutes,
  memoRoutes,
  readModelRoutes,
  snapshotRoutes,
  flowChartRoutes,
  agentRoutes,
  agentDeviceRoutes,
  mobileAppRoutes,
  inspectSessionRoutes,
  scenarioMappingRoutes,
  scenarioRoutes,
  validationInheritanceRoutes,
  validationRoutes,
  scenarioRefreshRoutes,
  scenarioGenerationRoutes,
  mobileRunRoutes,
  claimRoute,
  agentReportRoutes,
  artifactRoutes,
  reflectResultRoutes,
  failureAnalysisRoutes,
  webExecutionSetupRoutes,
  webScriptGenerationRoutes,
  localTargetRoutes,
  webRunRoutes,
  computerRunRoutes,
  webEvidenceRoutes,
  webReviewRoutes,
  modelRoutes,
  reservationRoutes,
  explorationSessionRoutes,
  observationRoutes,
  decisionRoutes,
  interactionRoutes,
  runEndRoutes,
  resumeRoutes,
  aiTraceRoute,
  assetPlanRoute,
  assetChunkRoutes,
  assetApplyRoute,
  assetFinishRoutes,
  holidayRoutes,
].flat();
