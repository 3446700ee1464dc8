/*
 * Keeps a tray icon as plain state, without drawing one. The constructor enters it in a static set
 * and destroy takes it out, so membership there is what isDestroyed goes by.
 */
import { EventEmitter } from 'node:events';
import type { Tray as ElectronTray } from 'electron';
import type { Menu } from './menu.ts';
import type { NativeImage } from './native-image.ts';

type Offered = 'setToolTip' | 'destroy' | 'isDestroyed';

/** A tray icon, which only the controls can see and press. */
export class Tray extends EventEmitter implements Pick<ElectronTray, Offered> {
  static readonly shown = new Set<Tray>();

  image: NativeImage;
  toolTip = '';
  menu: Menu | null = null;

  constructor(image: NativeImage) {
    super();
    this.image = image;
    Tray.shown.add(this);
  }

  setToolTip(toolTip: string): void {
    this.toolTip = toolTip;
  }

  setContextMenu(menu: Menu | null): void {
    this.menu = menu;
  }

  destroy(): void {
    // Image, tool tip and menu stay; a second call changes nothing.
    Tray.shown.delete(this);
  }

  isDestroyed(): boolean {
    return !Tray.shown.has(this);
  }
}
