import { expect, test } from 'vitest';
import { defaultProjectView, loadProjectView, saveProjectView } from './project-view.ts';

const scope = { serverUrl: 'https://one.example', userId: 'u1' };
const path = (rest: string) => `/projects/p1/${rest}`;

test.for([
  ['cases', 'testcase/t1', 'testcase/t1'],
  ['workspace', 'workspace/d1?uploadImage=true&tab=a', 'workspace/d1?tab=a'],
  ['workspace', 'workspace/d1?uploadImage=true', 'workspace/d1'],
  ['workspace', 'workspace/new', null],
  ['milestones', 'milestones/create', null],
  ['cases', 'testcase/t1/edit', null],
  ['cases', 'workspace/d1', null],
  ['cases', 'reports/r1', null],
] as const)('on %s, %s comes back as %s', ([tab, target, kept]) => {
  saveProjectView(scope, 'p1', { ...defaultProjectView(), tab, target: path(target), sectionId: 's1' });
  const view = loadProjectView(scope, 'p1');
  expect(view).toMatchObject({ tab, target: kept === null ? '' : path(kept), sectionId: 's1' });
});

test('what is out of bounds is neither written nor read', () => {
  const view = { ...defaultProjectView(), milestonePage: 7 };
  saveProjectView(scope, 'p2', view);
  saveProjectView(scope, 'p2', { ...view, workspaceTags: Array(101).fill('tag') });
  expect(loadProjectView(scope, 'p2')).toEqual(view);

  const [key = ''] = Object.keys(localStorage).filter((name) => name.includes('"p2"'));
  for (const text of ['{"version":2}', '{"milestonePage":0}', '{', 'null']) {
    localStorage.setItem(key, text);
    expect(loadProjectView(scope, 'p2')).toEqual(defaultProjectView());
  }
});
