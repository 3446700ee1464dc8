import { fireEvent, screen } from '@testing-library/react';
import { afterAll, expect, test, vi } from 'vitest';
import { startService } from '../../../dev/service/service.ts';
import { checkApiRequest } from '../../../main/core/gateway/check-api-request.ts';
import { catalogs } from '../../../shared/catalogs/catalogs.ts';
import { showWidgets } from '../../core/controls/widget-page.fixture.tsx';
import { connectPage, openSession, PageSession } from '../../core/session/page-session.fixture.tsx';
import { type RunnerTarget, RunnerTargetSelect } from './runner-target-select.tsx';

const service = await startService();
const { records } = service.control;
connectPage({
  origin: service.origin,
  token: service.control.signIn('seoyeon').token,
  check: checkApiRequest,
});
afterAll(() => service.stop());

test('a target stands only while its milestone is open and every list can be read', async () => {
  const { client } = openSession();
  const projectId = 'prj_dalmuri';
  const testRunnerId = records.testRunners.where({ name: 'Tonight' }).first()?.id ?? '';
  const record = records.testRecords.where({ testRunnerId }).first();
  const testCaseId = record?.testCaseId ?? '';
  let target: RunnerTarget | undefined;
  showWidgets(
    <PageSession client={client}>
      <RunnerTargetSelect
        {...{ projectId, testCaseId }}
        platform="ANDROID"
        enabled
        disabled={false}
        onChange={(news) => {
          target = news;
        }}
      />
    </PageSession>,
  );
  const choices = [
    ['desktopReflection.milestone', /^2\.4/],
    ['desktopWorkspace.plan', /^Android/],
    ['desktopReflection.runner', 'Tonight'],
    ['desktopReflection.record', new RegExp(records.testCases.find(testCaseId)?.title ?? '')],
  ] as const;
  for (const [label, name] of choices) {
    const field = () => screen.getByRole('combobox', { name: new RegExp(catalogs[label].ko) });
    await vi.waitFor(() => expect(field()).toHaveProperty('disabled', false));
    fireEvent.click(field());
    fireEvent.click(await screen.findByRole('option', { name }));
  }
  const whole = { projectId, testCaseId, platform: 'ANDROID', testRunnerId, testCaseRecordId: record?.id };
  await vi.waitFor(() => expect(target).toEqual(whole));

  service.control.fail('GET /api/test-runners', 500, undefined, { times: 1 });
  await client.refetchQueries();
  await vi.waitFor(() => expect(target).toBeUndefined());
  fireEvent.click(await screen.findByRole('button', { name: catalogs['desktopWorkspace.retry'].ko }));
  await vi.waitFor(() => expect(target).toEqual(whole));

  const milestone = records.milestones.find('mil_beds');
  if (milestone) records.milestones.change(milestone, { status: 'DONE' });
  await client.refetchQueries();
  await screen.findByText(catalogs['desktopRun.runnerUnavailable'].ko);
  expect(target).toBeUndefined();
});
