import { ensure } from '../run/ensure.ts';
import type { CommandFence, RuntimeContext } from '../run/runtime-context.ts';
import type { ExplorationSelection } from '../run/session-records.ts';

export type SegmentRunOptions = {
  selection: ExplorationSelection;
  context: RuntimeContext;
  /** Fires with the run's lease, or when the segment's time is over. */
  signal: AbortSignal;
  isOverTime: () => boolean;
};

/** The run of one segment, which goes on only while the run stays in the segment's epoch. */
export class SegmentRun {
  readonly #options: SegmentRunOptions;

  constructor(options: SegmentRunOptions) {
    this.#options = options;
  }

  /** Asked before each command: is there time left, and does the run still stand where this segment explores? */
  async assertCurrent(): Promise<void> {
    const { signal, isOverTime, context, selection } = this.#options;
    ensure(!isOverTime(), 'QUOTA_EXCEEDED');
    signal.throwIfAborted();
    ensure(context.fence().executionEpoch === selection.executionEpoch, 'VERSION_CONFLICT');
    await context.beforeCommand();
    signal.throwIfAborted();
  }

  command(): CommandFence {
    const command = this.#options.context.command();
    ensure(command.executionEpoch === this.#options.selection.executionEpoch, 'VERSION_CONFLICT');
    return command;
  }

  /** Sends a write that moves the run by one version. */
  async write<Reply extends { currentRunVersion: number }>(
    send: (command: CommandFence) => Promise<Reply>,
  ): Promise<Reply> {
    const result: { reply?: Reply } = {};
    await this.#options.context.transition(async () => {
      const command = this.command();
      const reply = await send(command);
      const expectedRunVersion = command.expectedRunVersion + 1;
      ensure(reply.currentRunVersion === expectedRunVersion, 'VERSION_CONFLICT');
      result.reply = reply;
      return { expectedRunVersion, executionEpoch: command.executionEpoch };
    });
    ensure(result.reply !== undefined, 'INTERNAL_ERROR');
    return result.reply;
  }
}
