/** One action of the user. `redo` also performs it the first time. */
export type UndoableCommand = { undo: () => Promise<unknown>; redo: () => Promise<unknown> };

/** Somebody else has changed what a command would put back; it can't be replayed any more. */
export class OutdatedCommandError extends Error {}

const mostSteps = 100;

type Step = { command: UndoableCommand; number: number };

/** What can be undone and redone, in the order in which the user did it, whichever write is answered first. */
export class DesignCommandHistory {
  private past: Step[] = [];
  private future: Step[] = [];
  private running = 0;
  private lastNumber = 0;
  /** Whatever began before the history was emptied is no longer recorded. */
  private firstNumber = 0;

  get isBusy(): boolean {
    return this.running > 0;
  }

  clear(): void {
    this.past = [];
    this.future = [];
    this.firstNumber = this.lastNumber + 1;
  }

  /** Starts the command at once; writes that must wait for each other queue where they are sent. */
  async run(command: UndoableCommand): Promise<void> {
    this.lastNumber += 1;
    const step = { command, number: this.lastNumber };
    await this.whileBusy(command.redo);
    if (step.number < this.firstNumber) return;
    this.past = [...this.past, step].toSorted((a, b) => a.number - b.number).slice(-mostSteps);
    this.future = [];
  }

  canReplay(direction: 'undo' | 'redo'): boolean {
    return !this.isBusy && (direction === 'undo' ? this.past : this.future).length > 0;
  }

  /** A step that fails can be tried again; an outdated one is dropped, as it would fail every time. */
  async replay(direction: 'undo' | 'redo'): Promise<void> {
    const step = (direction === 'undo' ? this.past : this.future).at(-1);
    if (!step || this.isBusy) return;
    const begun = this.lastNumber;
    const withoutStep = () => {
      this.past = this.past.filter((other) => other !== step);
      this.future = this.future.filter((other) => other !== step);
    };
    try {
      await this.whileBusy(step.command[direction]);
    } catch (error) {
      if (error instanceof OutdatedCommandError) withoutStep();
      throw error;
    }
    if (this.firstNumber > begun) return;
    withoutStep();
    if (direction === 'redo') this.past = [...this.past, step].toSorted((a, b) => a.number - b.number);
    // Something new was done meanwhile: what was undone before it can't come back.
    else if (begun === this.lastNumber) this.future = [...this.future, step];
  }

  private async whileBusy(work: () => Promise<unknown>): Promise<void> {
    this.running += 1;
    try {
      await work();
    } finally {
      this.running -= 1;
    }
  }
}
