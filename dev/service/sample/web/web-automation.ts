import type { Project } from '../../records/projects.ts';
import type { Records } from '../../records/records.ts';
import type { TestEnvironment } from '../../records/web-automation.ts';
import { shownEnvironment } from '../../resources/web-automation/environments.ts';
import { addWebScript } from '../../resources/web-automation/scripts/script-versions.ts';
import { writeScript } from '../../resources/web-automation/scripts/write-script.ts';
import { webSource } from '../../resources/web-automation/web-source.ts';

export const webSection = 'Lost and found';

/** The site for lost things as an environment, and a script for each of its test cases. */
export function addWebAutomation(db: Records, project: Project, testedSite: string): void {
  const environment = db.testEnvironments.add({
    projectId: project.id,
    name: 'Lost and found, staging',
    kind: 'STAGING',
    baseUrl: testedSite,
    allowedOrigins: [testedSite],
    version: 1,
    disabled: false,
  });
  const section = db.testCaseSections.where({ projectId: project.id, title: webSection }).first();
  for (const testCase of db.testCases.where({ testCaseSectionId: section?.id ?? null }).all()) {
    const source = webSource(db, testCase);
    addWebScript(db, testCase, environment, written(source, environment));
  }
}

function written(source: ReturnType<typeof webSource>, environment: TestEnvironment) {
  const brief = { source, environment: shownEnvironment(environment) };
  const definition = writeScript({ ...brief, credentialFields: ['username', 'password'] });
  if (!definition) throw new Error(`No script for ${source.testCase.title}`);
  return definition;
}
