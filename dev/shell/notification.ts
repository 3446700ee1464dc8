/*
 * Keeps notifications in memory: `show` and `close` put an instance into one static set or take it
 * out, and emit the event of the same name to its listeners.
 */
import { EventEmitter } from 'node:events';
import type { Notification as ElectronNotification, NotificationConstructorOptions } from 'electron';

/** A notification, which only the controls can see and click. */
export class Notification extends EventEmitter implements Pick<ElectronNotification, 'show' | 'close'> {
  static readonly shown = new Set<Notification>();
  static areSupported = true;

  readonly options: NotificationConstructorOptions;

  constructor(options: NotificationConstructorOptions = {}) {
    super();
    this.options = options;
  }

  static isSupported(): boolean {
    return Notification.areSupported;
  }

  show(): void {
    Notification.shown.add(this);
    this.emit('show');
  }

  close(): void {
    // Closing one that is not in the set, or closing twice, emits nothing.
    if (Notification.shown.delete(this)) this.emit('close');
  }
}
