/*
 * Stores one scenario mapping for the Android app, with a flat list of targets made from a table
 * of screens. The role of an element decides its widget class and the actions allowed on it. The
 * record of the app has to exist first, because the mapping refers to it by id.
 */
import type { InspectorMappingTarget } from '../../../../shared/contracts/mobile-runs/scenario-mapping.ts';
import { dalmuriBuild } from '../../../common/sample-app.ts';
import type { Clock } from '../../core/clock.ts';
import type { Project } from '../../records/projects.ts';
import type { Records } from '../../records/records.ts';

/**
 * A role is both the end of the Android class name and a key of `touch`, so a new role needs an
 * entry there.
 */
type Role = 'Button' | 'EditText' | 'TextView';

/** What a person collected while walking through the app: each screen's elements that can be found again. */
const screens: Record<string, [id: string, role: Role, text?: string][]> = {
  welcome: [
    ['start', 'Button', 'Get started'],
    ['sign_in', 'Button', 'I already have an account'],
  ],
  account: [
    ['email', 'EditText'],
    ['password', 'EditText'],
    ['submit', 'Button', 'Sign in'],
  ],
  search: [
    ['from', 'EditText'],
    ['place_0', 'Button', 'Busan International Ferry Terminal'],
    ['place_1', 'Button', 'Busan Station'],
    ['place_2', 'Button', 'Bujeon Station, Busan'],
    ['place_3', 'Button', 'Seoul Station'],
  ],
  results: [
    ['route', 'TextView', 'Busan International Ferry Terminal → Osaka'],
    ['departure_0', 'Button', '15:00 Starling'],
    ['departure_1', 'Button', '17:20 Sleeper 4014'],
    ['departure_2', 'Button', '18:30 Moonlight Line'],
  ],
  ticket: [
    ['ship', 'TextView', 'Starling'],
    ['done', 'Button', 'Done'],
  ],
};

/** The screens that scenarios are written from. */
export function addScreens(db: Records, clock: Clock, project: Project, agentId: string): void {
  const appIdentifier = dalmuriBuild.packageName;
  const place = { projectId: project.id, platform: 'ANDROID', appIdentifier } as const;
  // Found by the package name of dalmuriBuild, so the app must have been stored with that same
  // name.
  const app = db.mobileApps.where(place).first();
  if (!app) throw new Error('No app');
  // The mapping counts as captured now and expires after 30 days, given in milliseconds.
  db.scenarioMappings.add({
    projectId: project.id,
    appId: app.id,
    agentId,
    appBuild: dalmuriBuild,
    targets: Object.entries(screens).flatMap(([screenId, elements]) =>
      elements.map(([id, role, text]): InspectorMappingTarget => {
        const selectorValue = `${appIdentifier}:id/${id}`;
        // What a role adds to the three actions that every element allows. So email, an EditText,
        // ends up with tap, input, waitFor, assertVisible and assertText, and route, a TextView,
        // with the last three.
        const touch = { Button: ['tap'], EditText: ['tap', 'input'], TextView: [] } as const;
        // The screen is part of the id, as in account:email, so two screens may use the same
        // element name. Elements without a text, such as email and password, show their selector
        // as the label.
        return {
          id: `${screenId}:${id}`,
          screenId,
          selectorStrategy: 'resourceId',
          selectorValue,
          label: text ?? selectorValue,
          role: `android.widget.${role}`,
          allowedActions: [...touch[role], 'waitFor', 'assertVisible', 'assertText'],
          matchCount: 1,
        };
      }),
    ),
    capturedAt: clock.iso(),
    expiresAt: clock.iso(30 * 86_400_000),
  });
}
