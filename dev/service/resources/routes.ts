import type { Route } from '../core/routes.ts';
import { agentDeviceRoutes } from './agent-devices.ts';
import { agentRoutes } from './agents.ts';
import { designAssignmentRoutes } from './design-assignments.ts';
import { designConnectionRoutes } from './design-connections.ts';
import { designDeletionRoutes } from './design-deletion.ts';
import { designRoutes } from './designs.ts';
import { figmaPairingRoutes } from './figma-pairings.ts';
import { fileRoutes } from './files.ts';
import { flowChartRoutes } from './flow-charts.ts';
import { holidayRoutes } from './holidays.ts';
import { invitationRoutes } from './invitations.ts';
import { memberRoutes } from './members.ts';
import { memoRoutes } from './memos.ts';
import { milestoneRoutes } from './milestones.ts';
import { mobileAppRoutes } from './mobile-apps.ts';
import { projectExportRoutes } from './project-export.ts';
import { projectLogoRoutes } from './project-logo.ts';
import { projectRoutes } from './projects.ts';
import { readModelRoutes } from './read-models.ts';
import { ruleEditorRoutes } from './rule-editor.ts';
import { ruleGroupRoutes } from './rule-groups.ts';
import { ruleRoutes } from './rules.ts';
import { scenarioMappingRoutes } from './scenario-mappings.ts';
import { sectionRoutes } from './sections.ts';
import { sessionRoutes } from './session.ts';
import { signInPage } from './sign-in-page.ts';
import { snapshotRoutes } from './snapshots.ts';
import { stepResultRoutes } from './step-results.ts';
import { tagRoutes } from './tags.ts';
import { testCaseCodeRoutes } from './test-case-code.ts';
import { testCaseTreeRoutes } from './test-case-tree.ts';
import { testCaseRoutes } from './test-cases.ts';
import { testPlanRoutes } from './test-plans.ts';
import { testRecordRoutes } from './test-records.ts';
import { testRunnerRoutes } from './test-runners.ts';
import { uploadRoutes } from './uploads.ts';

/** Everything the service answers, one list for each resource. */
export const routes: Route[] = [
  signInPage,
  sessionRoutes,
  uploadRoutes,
  fileRoutes,
  projectRoutes,
  projectLogoRoutes,
  projectExportRoutes,
  memberRoutes,
  invitationRoutes,
  tagRoutes,
  designRoutes,
  designDeletionRoutes,
  designConnectionRoutes,
  designAssignmentRoutes,
  figmaPairingRoutes,
  ruleRoutes,
  ruleGroupRoutes,
  ruleEditorRoutes,
  testCaseRoutes,
  testCaseCodeRoutes,
  sectionRoutes,
  testCaseTreeRoutes,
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
  scenarioMappingRoutes,
  holidayRoutes,
].flat();
