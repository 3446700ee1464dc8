/*
 * Checks rules that span several fields in outbox, app build and web run records. Each schema gets
 * one full record, and its refusals replace only the fields that break a rule. The helpers below
 * the table build the outbox counts and script steps, so a variant can differ by a single number
 * or step.
 */
import { AndroidAppBuild } from '../devices/android-app-build.ts';
import { OutboxCounts, OutboxStatusReply } from '../mobile-runs/outbox-status.ts';
import { type Changes, describeRelations, hash, time } from '../record-relations.fixture.ts';
import { WebEnvironmentConfig } from '../web-runs/web-environment.ts';
import { WebRun } from '../web-runs/web-run.ts';
import { WebScriptDefinition } from '../web-runs/web-script.ts';

// The refused server address differs by a trailing slash, which the origin of a URL does not have.
// In WebRun, createdAt carries an offset: 18:00+09:00 is 09:00 UTC.
describeRelations({
  OutboxCounts: {
    schema: OutboxCounts,
    record: outbox(1),
    refuses: { 'more held than pending': outbox(2) },
  },
  OutboxStatusReply: {
    schema: OutboxStatusReply,
    record: {
      status: 'ready',
      scope: { userId: 'user', serverUrl: 'http://127.0.0.1:8080' },
      selection: { projectId: 'project', runId: 'run' },
      account: outbox(1),
      run: outbox(0),
      reasons: [],
      checkedAt: time,
    },
    refuses: {
      'counts of no run': { selection: null },
      'an address that is no origin': { scope: { userId: 'user', serverUrl: 'http://127.0.0.1:8080/' } },
    },
  },
  AndroidAppBuild: {
    schema: AndroidAppBuild,
    record: {
      schemaVersion: 1,
      platform: 'ANDROID',
      packageName: 'com.example.shop',
      apks: [{ name: 'base.apk', sha256: hash }],
      fingerprint: hash,
    },
    refuses: {
      'no base': { apks: [{ name: 'split.apk', sha256: hash }] },
      'a file twice': { apks: Array(2).fill({ name: 'base.apk', sha256: hash }) },
    },
  },
  WebEnvironmentConfig: {
    schema: WebEnvironmentConfig,
    record: {
      name: ' Staging ',
      kind: 'STAGING',
      baseUrl: 'https://shop.example',
      allowedOrigins: ['https://shop.example', 'https://pay.example'],
    },
    refuses: {
      'a base that is not allowed': { baseUrl: 'https://other.example' },
      'an origin twice': { allowedOrigins: ['https://shop.example', 'https://shop.example'] },
    },
  },
  WebRun: {
    schema: WebRun,
    record: {
      schemaVersion: 1,
      id: 'run',
      projectId: 'project',
      scriptId: 'script',
      status: 'COMPLETED',
      verdict: 'PASSED',
      version: 3,
      inputHash: hash,
      resultCommentId: null,
      reviewStatus: 'PENDING',
      reviewVersion: 0,
      createdAt: '2026-03-01T18:00+09:00',
      completedAt: time,
    },
    refuses: {
      'an end without a time': { completedAt: null },
      'a verdict before the end': { status: 'RUNNING', completedAt: null },
    },
  },
  WebScriptDefinition: {
    schema: WebScriptDefinition,
    record: script([{ ...step('a'), action: 'navigate', url: '/' }, waitFor(2000), finish('z')]),
    refuses: {
      'a finish in between': script([finish('a'), waitFor(100)]),
      'a wait longer than an action may take': script([waitFor(2001)]),
      'more steps than allowed': script(['a', 'b', 'c', 'd'].map((id) => waitFor(100, id))),
    },
  },
});

/**
 * With 2 events retrying, one quarantined event makes 3, just the number pending; two would make 4
 * and exceed it.
 */
function outbox(quarantinedEvents: number): Changes {
  return {
    pendingEvents: 3,
    pendingArtifacts: 0,
    retryingEvents: 2,
    retryingArtifacts: 0,
    quarantinedEvents,
    quarantinedArtifacts: 0,
    oldestPendingAt: null,
  };
}

/**
 * Has no action yet; callers add one together with the fields that it needs.
 */
function step(id: string): Changes {
  return { id, tcStepId: 'source' };
}

function finish(id: string): Changes {
  return { ...step(id), action: 'finish' };
}

/**
 * A timeout of 2000 equals actionTimeoutMs in script, and 2001 passes it. The id can be set so
 * that four waits in one script do not share one.
 */
function waitFor(timeoutMs: number, id = 'b'): Changes {
  const target = { by: 'label', value: 'Cart' };
  return { ...step(id), action: 'waitFor', target, state: 'visible', timeoutMs };
}

/**
 * The limits are small so that tests reach them: the accepted script has three steps, equal to
 * maxActions, and the refused one has four.
 */
function script(steps: Changes[]): Changes {
  const limits = { runTimeoutMs: 60_000, actionTimeoutMs: 2000, generationTimeoutMs: 1000, maxActions: 3 };
  return { schemaVersion: 1, limits, steps };
}
