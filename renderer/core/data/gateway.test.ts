import { expect, test } from 'vitest';
import { checkApiRequest } from '../../../main/core/gateway/check-api-request.ts';
import { connectPage } from '../session/page-session.fixture.tsx';
import { apiService } from './api-service.ts';
import * as connections from './designs/design-connections.ts';
import * as designDeletion from './designs/design-deletion.ts';
import * as designGraph from './designs/design-graph.ts';
import * as designs from './designs/design-requests.ts';
import * as mapping from './designs/mapping.ts';
import * as ruleBatch from './designs/rule-editor-batch.ts';
import * as rules from './designs/rule-requests.ts';
import * as tags from './designs/tags.ts';
import * as uploads from './files/file-uploads.ts';
import * as milestones from './milestones/milestones.ts';
import * as plans from './milestones/test-plans.ts';
import * as runners from './milestones/test-runners.ts';
import * as members from './projects/project-members.ts';
import * as projects from './projects/projects.ts';
import * as sections from './test-cases/test-case-sections.ts';
import * as testCases from './test-cases/test-cases.ts';

const resources = [apiService, connections, designGraph, designs, uploads, mapping, milestones, members];
const others = [designDeletion, projects, ruleBatch, rules, tags, sections, testCases, plans, runners];
const requestName =
  /^(fetch|create|update|patch|post|delete|remove|revoke|resend|accept|add|assign|bulk|complete|reorder|move|save|send|transfer)/;

/** Reads as an id in a path or query, as an empty body and as a signal. */
const argument = Object.assign(new EventTarget(), { toString: () => 'some_id-1' });

test('the gateway lets every request pass but the three that the desktop does without', async () => {
  const refused: string[] = [];
  let asked = 0;
  for (const [name, request] of [...resources, ...others].flatMap(Object.entries)) {
    if (typeof request !== 'function' || !requestName.test(name)) continue;
    connectPage({
      origin: 'https://service.example',
      token: '',
      check: (sent, origin) => {
        asked += 1;
        try {
          checkApiRequest(sent, origin);
        } catch {
          refused.push(name);
        }
        throw new Error('Nothing is sent');
      },
    });
    await expect(request(argument, argument, argument, argument)).rejects.toThrow('Nothing is sent');
  }
  expect(refused).toEqual(['fetchInvitationPreview', 'acceptInvitation', 'sendSlackTest']);
  expect(asked).toBeGreaterThan(70);
});
