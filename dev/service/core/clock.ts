/** The service's own time: a test moves it on instead of waiting for a code or a session to run out. */
export class Clock {
  #ahead = 0;

  now(): number {
    return Date.now() + this.#ahead;
  }

  iso(later = 0): string {
    return new Date(this.now() + later).toISOString();
  }

  /** Lets something happen some time ago. */
  back<T>(ms: number, work: () => T): T {
    this.advance(-ms);
    try {
      return work();
    } finally {
      this.advance(ms);
    }
  }

  advance(ms: number): void {
    this.#ahead += ms;
  }
}
