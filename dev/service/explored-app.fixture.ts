/*
 * Acts as a desktop with a phone that explores an app made of nothing but screen names and labels.
 * connectExplorer registers the computer, probes the model and returns what is needed to reserve
 * runs; drive then holds the state of one run: its fence, lease token, counters and the screens
 * gone through. Each write through send carries the fence and takes the next one from the reply,
 * so writes have to be awaited one after another. A run goes from lease and checkpoint to observe,
 * decide and act, and ends with makeAssets and settle.
 */
import { createHash, randomUUID } from 'node:crypto';
import {
  receiptToActionCommand,
  serializeActionCommand,
} from '../../shared/contracts/discovery/exploring/action-command-text.ts';
import type { DecisionReceipt } from '../../shared/contracts/discovery/exploring/discovery-decision.ts';
import { mobileTester, projectId } from './mobile-agent.fixture.ts';
import type { Service } from './service.ts';

const appPath = `/api/projects/${projectId}/app-discovery`;
const sha256 = (content: string | Buffer) => createHash('sha256').update(content).digest('hex');

/** Each screen with what can be tapped on it, and where that leads. */
export type App = { [screen: string]: { [label: string]: string } };

/**
 * The order of the labels matters, since a label's position becomes its elementRef. The account
 * screen offers nothing to tap, so only BACK leads away from it.
 */
const dalmuri: App = {
  welcome: { 'Get started': 'places', 'I already have an account': 'account' },
  places: { 'Busan Station': 'ships', 'Seoul Station': 'ships', 'Osaka Terminal': 'ships' },
  ships: { '15:00 Starling': 'ticket', '17:20 Sleeper': 'ticket', '18:30 Moonlight': 'ticket' },
  ticket: { 'My journeys': 'welcome' },
  account: {},
};

/** A computer with a phone that explores a small app, as the desktop would. */
export async function connectExplorer(service: Service, app: App = dalmuri) {
  const agent = await mobileTester(service).connectAgent();
  const user = async (method: string, path: string, body?: object) =>
    service.control.as('seoyeon', method, `${appPath}/${path}`, body);
  const model = 'vrx/qwen3.8-flash';
  // The probe comes before any reservation, because its id goes into the reservation and into each
  // request for a decision.
  const probe = { model, contractVersion: '1', idempotencyKey: randomUUID() };
  const { probeId } = (await user('POST', 'model-probes', probe)).data;

  // A function rather than a constant, so that each reservation has its own idempotencyKey; a test
  // that wants a replay passes the same key in more.
  const reservation = () => ({
    agentId: agent.agentId,
    deviceId: agent.deviceId,
    packageSnapshot: 'example.dalmuri.app',
    selectedModel: model,
    probeId,
    capabilities: { protocolVersion: 4, contractVersions: ['1'], platforms: ['ANDROID', 'IOS'] },
    consent: true,
    idempotencyKey: randomUUID(),
  });
  const reserve = (more: object = {}) => user('POST', 'runs', { ...reservation(), ...more });

  /** One run of this phone, with the screens that its app shows. */
  function drive(runId: string) {
    // Fits a run that was just reserved. For a run that is further on, call adopt with its version
    // and epoch first.
    let fence = { expectedRunVersion: 2, executionEpoch: 1 };
    let leaseToken = sha256(randomUUID());
    let agentSequence = 0;
    let sequence = 0;
    // The way taken so far, with the current screen last: a tap adds one and BACK removes one.
    const shown = ['welcome'];

    // The bare request: it adds no fence and learns nothing from the reply, for tests that want to
    // send exactly their own body.
    const tell = (step: string, body: object) => agent.tell(`agents/discovery-runs/${runId}/${step}`, body);
    // A reply without a run version, such as an error without data, leaves the fence alone, and a
    // missing epoch keeps the old one. With the fence at version 2 and epoch 1, a reply of version
    // 3 alone gives 3 and 1.
    const adopt = (reply: { data?: { currentRunVersion?: number; currentExecutionEpoch?: number } }) => {
      const { currentRunVersion, currentExecutionEpoch = fence.executionEpoch } = reply.data ?? {};
      if (currentRunVersion) {
        fence = { expectedRunVersion: currentRunVersion, executionEpoch: currentExecutionEpoch };
      }
      return reply;
    };
    /** A write of the session that holds the phone. */
    const send = async (step: string, body: object = {}) => {
      // Steps that begin with one of these words go without the lease token. The pattern has no
      // end, so asset also covers asset-plan/finalize and asset-batches.
      const token = /^(?:settle|cleanup|recovery|exploration|waiting|resume|asset)/.test(step)
        ? {}
        : { leaseToken };
      // biome-ignore lint/suspicious/noExplicitAny: each route's own schema has checked the reply.
      return adopt(await tell(step, { ...fence, ...token, ...body })) as any;
    };

    async function observe() {
      sequence += 1;
      const screen = shown.at(-1) ?? '';
      // The eight bytes of the PNG signature and then the screen's name; latin1 keeps the first
      // one a single byte. The welcome screen gives 8 + 7 = 15 bytes, and the same screen gives
      // the same checksum each time.
      const picture = Buffer.from(`\x89PNG\r\n\x1a\n${screen}`, 'latin1');
      const size = { width: 390, height: 844 };
      const observationRef = randomUUID();
      const image = { observationRef, imageChecksum: sha256(picture), sizeBytes: picture.length, ...size };
      const request = { ...image, idempotencyKey: randomUUID() };
      const { uploadId, upload } = (await send('images/upload-url', request)).data;
      // Without an upload the picture is not sent again, and the observation below refers to the
      // uploadId alone.
      if (upload) {
        const form = new FormData();
        for (const [name, value] of Object.entries<string>(upload.fields)) form.append(name, value);
        form.append('file', new Blob([picture]), 'observation.png');
        await fetch(upload.url, { method: 'POST', body: form });
        await send('images/complete', { ...request, uploadId });
      }
      // Made from the name only, so a screen that is reached again is recognised, although each
      // observation has a new observationRef.
      const fingerprint = sha256(screen);
      const candidates = Object.keys(app[screen] ?? {}).map((text, index) => ({
        elementRef: `element_${index}`,
        role: 'android.widget.Button',
        text,
        visible: true,
        enabled: true,
        allowedActions: ['TAP'],
      }));
      const reply = await send('observations', {
        sequence,
        observationRef,
        screenRef: `screen_${fingerprint}`,
        fingerprint,
        stateFingerprint: fingerprint,
        screenKey: fingerprint,
        capturedAt: new Date().toISOString(),
        expiresAt: new Date(Date.now() + 60_000).toISOString(),
        safeSummary: '',
        candidatesTruncated: false,
        candidates,
        image: { uploadId, imageChecksum: image.imageChecksum, ...size },
      });
      return { observationRef, uploaded: upload !== null, reply };
    }

    const decide = async (observationRef: string, locale = 'en'): Promise<DecisionReceipt> =>
      (await send('decisions', { requestRef: randomUUID(), observationRef, probeId, locale })).data;

    /** The reports of an action have to agree in these. */
    const actionOf = (receipt: DecisionReceipt) => ({
      actionKey: receipt.actionKey,
      observationRef: receipt.observationRef,
      actionHash: sha256(serializeActionCommand(receiptToActionCommand(receipt))),
      afterObservationRef: null,
      safeErrorCode: null,
    });

    /** Does what was decided, from the leave to do it to the report of what came of it. */
    async function act(receipt: DecisionReceipt): Promise<string> {
      // Worked out once for both reports, so that they can't differ in the action's key or hash.
      const report = actionOf(receipt);
      await send('actions', { ...report, phase: 'DISPATCHING' });
      const { type, elementRef } = receipt.decision?.action ?? {};
      // Reads the position back out of the elementRef: element_1 on the welcome screen is the
      // second label and leads to account. Without an elementRef the index is NaN, there is no
      // target and the screen stays.
      const target = Object.values(app[shown.at(-1) ?? ''] ?? {})[Number(elementRef?.split('_')[1])];
      // BACK on the first screen leaves the list empty; observe then reports a screen with an
      // empty name and no candidates.
      if (type === 'BACK') shown.pop();
      else if (type === 'TAP' && target) shown.push(target);
      const { observationRef } = await observe();
      await send('actions', { ...report, phase: 'OBSERVED', afterObservationRef: observationRef });
      return observationRef;
    }

    /** Follows the explorer until it has a question or is done; gives back everything it decided. */
    async function explore(locale = 'en'): Promise<DecisionReceipt[]> {
      const receipts: DecisionReceipt[] = [];
      let here: string = (await observe()).observationRef;
      for (;;) {
        const receipt = await decide(here, locale);
        receipts.push(receipt);
        // The receipt that ends the loop is in the list too, so the caller finds the question or
        // the completion in the last entry. A receipt without a decision also ends it.
        if (receipt.decision?.kind !== 'ACTION') return receipts;
        here = await act(receipt);
      }
    }

    const checkpoint = (command: object) => send('checkpoint', { commandRef: randomUUID(), ...command });

    /** Turns what was seen into designs and test cases, and ends the run. */
    async function makeAssets(mode = 'MODEL') {
      const { plan, planHash } = (await send('asset-plan', { commandRef: randomUUID(), mode, locale: 'en' }))
        .data;
      // One chunk after the other, as each write needs the fence from the reply before it.
      for (const { batchRef, requestRef, screenRefs, transitionRefs } of plan.chunks) {
        const request = { requestRef, batchRef, screenRefs, transitionRefs, locale: 'en', probeId };
        const chunk = `asset-plan/chunks/${batchRef}`;
        // In MODEL mode the model writes the batch, which takes the probe; otherwise the screens
        // of the plan are enough. Both replies hold a batch, so the steps below are the same.
        const written =
          mode === 'MODEL'
            ? await send('asset-batches', request)
            : await send(`${chunk}/screens`, { planHash });
        // Both values come from the batch just written, so apply names exactly that content and
        // the graph it was made for.
        const { payloadHash, expectedGraphVersion } = written.data.batch;
        await send(`asset-batches/${batchRef}/apply`, { payloadHash, expectedGraphVersion });
        await send(`${chunk}/settle`, { planHash, status: 'APPLIED', errorCode: null });
      }
      return send('asset-plan/finalize', { commandRef: randomUUID(), planHash });
    }

    return {
      runId,
      tell,
      send,
      observe,
      decide,
      actionOf,
      act,
      explore,
      makeAssets,
      checkpoint,
      settle: (more: object = {}) => {
        const command = { commandRef: randomUUID(), sessionCleanupConfirmed: true, errorCode: null };
        return send('settle', { ...command, ...more });
      },
      // A function, because adopting replaces the object; a plain property would keep showing the
      // first fence.
      fence: () => fence,
      adopt: (expectedRunVersion: number, executionEpoch: number) => {
        fence = { expectedRunVersion, executionEpoch };
      },
      /** As every new session on the phone does. */
      newSession: () => {
        // The fence stays, as the run goes on; only the token is new, and the next lease counts
        // from 1 again.
        leaseToken = sha256(randomUUID());
        agentSequence = 0;
      },
      lease: () => {
        agentSequence += 1;
        return send('lease', { projectId, agentSequence });
      },
      // Read as the user, so the phone's fence doesn't change.
      run: async () => (await user('GET', `runs/${runId}`)).data,
    };
  }

  return { agent, user, probeId, reservation, reserve, drive };
}
