/*
 * Exports a project as a spreadsheet of test cases, a zip of design images, or both in one zip. A
 * manager first asks for a link, and the download route then accepts that link from any caller
 * because its query carries a signature. The content is built at download time, so it shows the
 * project as it is then.
 */
import { z } from 'zod';
import { plainText } from '../../../common/markup.ts';
import { zip } from '../../../common/zip.ts';
import { get, Plain, type Route } from '../../core/routes.ts';
import type { Project } from '../../records/projects.ts';
import type { Records } from '../../records/records.ts';
import { contentOf } from '../stored-files.ts';
import { shownSteps, shownTestCases } from '../test-cases/test-case-views.ts';
import { spreadsheet } from './spreadsheet.ts';

const Format = z.enum(['xlsx', 'images', 'bundle']);

export const projectExportRoutes: Route[] = [
  get(
    '/api/projects/:projectId/export',
    { right: 'manage', query: z.object({ format: Format }) },
    ({ project, query: { format }, addresses, origin }) => {
      const extension = format === 'xlsx' ? 'xlsx' : 'zip';
      // Characters that file names may not hold become dashes: "A/B: smoke" turns into "A-B-
      // smoke.xlsx".
      const filename = `${project.title.replace(/[\\/:*?"<>|]/g, '-')}.${extension}`;
      const path = `/exports/${project.id}/${format}/${encodeURIComponent(filename)}`;
      return { url: `${origin}${path}?${addresses.sign(`${project.id} ${format}`)}`, filename };
    },
  ),

  get(
    '/exports/:projectId/:format/:filename',
    { caller: 'anyone', query: z.record(z.string(), z.string()) },
    ({ params: { projectId, format, filename }, query, db, addresses }) => {
      // The text must be put together just as it was for signing, and the check comes before
      // anything is read.
      addresses.check(`${projectId} ${format}`, query);
      const project = db.projects.find(projectId);
      // A project deleted since the link was made yields an empty file.
      const content = project ? exported(db, project, Format.parse(format)) : '';
      return new Plain(content, {
        'content-type': 'application/octet-stream',
        'content-disposition': `attachment; filename*=UTF-8''${encodeURIComponent(filename)}`,
      });
    },
  ),
];

function exported(db: Records, project: Project, format: z.infer<typeof Format>): Buffer {
  if (format === 'xlsx') return testCaseSheet(db, project);
  const images = Object.fromEntries(imagesOf(db, project));
  return zip(format === 'images' ? images : { 'test-cases.xlsx': testCaseSheet(db, project), ...images });
}

function testCaseSheet(db: Records, project: Project): Buffer {
  const testCases = shownTestCases(db, db.testCases.where({ projectId: project.id }).all());
  const rows = testCases.flatMap((testCase) => {
    const { caseNumber, testCaseSection, title, priority, preconditions } = testCase;
    const head = [caseNumber, testCaseSection?.title ?? null, title, priority, preconditions];
    const steps = shownSteps(db, testCase).map((step) => [
      step.title ?? plainText(step.descriptionHTML ?? ''),
      plainText(step.expectedResultHTML ?? ''),
    ]);
    // Each step gets a row that repeats the case's five columns, so three steps make three rows. A
    // case without steps keeps one row with those five cells.
    return steps.length > 0 ? steps.map((step) => [...head, ...step]) : [head];
  });
  return spreadsheet('Test cases', [
    ['No.', 'Section', 'Title', 'Priority', 'Preconditions', 'Step', 'Expected result'],
    ...rows,
  ]);
}

function imagesOf(db: Records, project: Project): [name: string, content: Buffer][] {
  return db.designs
    .where({ projectId: project.id })
    .all()
    .flatMap((design, index) => {
      // Designs without an image or a stored file are left out, but still use up their number: if
      // the second is missing, the names go from 1 to 3.
      const file = design.imageKey ? db.files.where({ key: design.imageKey }).first() : undefined;
      if (!file) return [];
      // The slice drops "image/", so "image/png" gives "png". Slashes in a title would otherwise
      // open another folder in the zip.
      const name = `designs/${index + 1} ${design.title.replaceAll('/', '-')}.${file.contentType.slice(6)}`;
      return [[name, contentOf(db, file)]];
    });
}
