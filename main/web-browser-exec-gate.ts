import { runExecGate } from './web-runs/browser/gate/run-exec-gate.ts';

/** Decides whether the process that started it may become a run's browser; its exit status is the answer. */
await runExecGate(process.argv[2]).then(
  () => process.exit(0),
  () => process.exit(1),
);
