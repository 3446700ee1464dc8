/*
 * Drives the whole panel against a scripted service and compares the bodies of the paid requests
 * it sends. The helpers press each button twice and can unmount the panel between steps, so the
 * counts and bodies show what survives a double click, a lost reply, a refusal and a remount.
 */
import { fireEvent, screen, waitFor } from '@testing-library/react';
import { expect, test, vi } from 'vitest';
import { catalogs, type MessageKey } from '../../../../shared/catalogs/catalogs.ts';
import { lost, refused, serve, showInSession } from '../scripted-service.fixture.tsx';
import { ScenarioGenerationPanel } from './scenario-generation-panel.tsx';

const text = (key: MessageKey) => catalogs[key].ko;
const button = (key: MessageKey) => screen.getByRole<HTMLButtonElement>('button', { name: text(key) });
const generations = '/api/mobile-automation/scenario-generations';
const probes = 'POST /api/projects/p1/app-discovery/model-probes';

const app = {
  id: 'app-1',
  projectId: 'p1',
  name: 'Dalmuri',
  platform: 'ANDROID' as const,
  appIdentifier: 'example.dalmuri.app',
  launchActivity: null,
  updatedAt: '2026-05-04T10:00:00Z',
};
const candidate = {
  id: 'gen-1',
  revision: 1,
  status: 'REVIEW_REQUIRED',
  appId: app.id,
  contextCurrent: true,
  reviewHash: 'a'.repeat(64),
  selectedModel: 'vrx/qwen3.8-flash',
  providerAttempts: 1,
  candidate: { missingInputs: [], warnings: [] },
  preview: [
    {
      sourceStepTitle: 'Search a train',
      action: 'tap',
      targetLabel: 'Search',
      sourceExpectedResult: null,
      expectedText: null,
    },
  ],
};

/** A panel whose service has one collected screen, and answers paid requests as the test says. */
function openPanel() {
  // Each successful probe gets a fresh probeId and lasts 600,000 ms, ten minutes. The fresh id
  // matters: a generation request rebuilt after another probe would differ from the earlier one.
  const probe = vi.fn<() => unknown>(() => ({
    model: 'vrx/qwen3.8-flash',
    actualModel: 'qwen',
    contractVersion: '1',
    expiresAt: Date.now() + 600_000,
    probeId: crypto.randomUUID(),
  }));
  const generate = vi.fn<() => unknown>(() => candidate);
  const read = vi.fn<() => unknown>(() => candidate);
  const accept = vi.fn<() => unknown>();
  const { bodiesOf } = serve(
    {
      'GET /api/projects/p1/app-discovery/capabilities': () => ({
        protocolVersion: 4,
        contractVersions: ['1'],
        platforms: ['ANDROID'],
        enabled: true,
      }),
      // Holds a single collection, so the select has exactly one option to find.
      [`GET ${generations}`]: () => ({
        sourceHash: 'b'.repeat(64),
        generationPolicy: 1,
        mappings: [{ id: 'map-1', appId: app.id, appName: app.name, capturedAt: app.updatedAt }],
        generations: [],
      }),
      [`GET ${generations}/gen-1`]: read,
      [`POST ${generations}`]: generate,
      [`POST ${generations}/gen-1/accept`]: accept,
      [probes]: probe,
      'GET /api/projects/p1/scenario-refresh': () => ({
        setting: { revision: 1, enabled: false, dailyLimit: 5 },
        jobs: [],
      }),
    },
    {
      registerInspectorMapping: async () => {},
      listVirtualDevices: async () => ({ devices: [], unavailable: [] }),
    },
  );
  const panel = (
    <ScenarioGenerationPanel
      projectId="p1"
      testCaseId="tc-1"
      app={app}
      enabled
      refusal={undefined}
      agentReady
      onBusyChange={() => {}}
      onAccepted={() => {}}
    />
  );
  const { show } = showInSession(panel);
  const press = async (key: MessageKey) => {
    // A click on a disabled button does nothing, so this waits until the panel is ready. It also
    // retries while the button isn't there yet.
    await waitFor(() => expect(button(key).disabled).toBe(false));
    fireEvent.click(button(key));
    // The second click is deliberate: it must send nothing, or the counts in the test would be too
    // high.
    fireEvent.click(button(key));
  };
  return {
    probe,
    generate,
    read,
    accept,
    probesSent: () => bodiesOf(probes),
    generationsSent: () => bodiesOf(`POST ${generations}`),
    press,
    chooseScreens: async () => {
      fireEvent.click(await screen.findByRole('combobox', { name: text('scenarioGeneration.mapping') }));
      // findByRole fails on more than one match, so this relies on the single collection above.
      fireEvent.click(await screen.findByRole('option'));
    },
    leaveAndReturn: () => {
      // Unmounting discards the panel's component state, so whatever is repeated after the return
      // has to be kept outside it.
      show(null);
      show(panel);
    },
  };
}

test('what is paid for is asked for once, whatever becomes of the reply, the probe and the panel', async () => {
  const panel = openPanel();
  await panel.chooseScreens();
  // Queued for the first two probes in this order; the third falls back to the successful answer.
  panel.probe.mockReturnValueOnce(lost).mockReturnValueOnce(refused(503));
  await panel.press('scenarioGeneration.probe');
  await screen.findByText(text('api.error.default'));
  panel.leaveAndReturn();
  await panel.press('scenarioGeneration.probe');
  await screen.findByText(text('api.error.default'));
  await panel.press('scenarioGeneration.probe');
  // Matches the receipt's actualModel at the end of the status line. The selected model's name
  // doesn't end in qwen, so it can't match by mistake.
  await screen.findByText(/qwen$/);
  const [first, again, anew] = panel.probesSent();
  // A lost reply leaves open whether the service did the work, so the same body is sent again,
  // even after a remount.
  expect(again).toEqual(first);
  // The 503 was an answer, so the next probe is a new request.
  expect(anew).not.toEqual(first);
  // Three presses made six clicks, yet only three requests went out.
  expect(panel.probesSent()).toHaveLength(3);

  panel.generate.mockReturnValueOnce(lost);
  await panel.press('scenarioGeneration.generate');
  await screen.findByText(text('api.error.default'));
  panel.leaveAndReturn();
  await panel.press('scenarioGeneration.probe');
  // The fourth probe has to be sent before generating, or the comparison below wouldn't show that
  // another probe leaves the pending request unchanged.
  await waitFor(() => expect(panel.probesSent()).toHaveLength(4));
  await panel.press('scenarioGeneration.generate');
  await screen.findByText('Search a train');
  const [lostOne, recovered] = panel.generationsSent();
  // Equal bodies mean the same idempotencyKey and the old probeId: requestFor returns the last
  // request while the fingerprint, which leaves out the probe, is the same.
  expect(recovered).toEqual(lostOne);
  expect(panel.generationsSent()).toHaveLength(2);
});
