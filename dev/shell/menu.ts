import type { MenuItemConstructorOptions as Entry } from 'electron';

/** A menu as it was described; entries are pressed by their label. */
export class Menu {
  static application: Menu | null = null;
  readonly entries: Entry[];

  constructor(entries: Entry[] = []) {
    this.entries = entries;
  }

  static buildFromTemplate(entries: Entry[]): Menu {
    return new Menu(entries);
  }

  static setApplicationMenu(menu: Menu | null): void {
    Menu.application = menu;
  }

  static getApplicationMenu(): Menu | null {
    return Menu.application;
  }

  /** Every entry that does something of the application's own, also those of menus within. */
  labels(): string[] {
    return this.#all().flatMap(({ label, click }) => (label && click ? [label] : []));
  }

  press(label: string): void {
    const entry = this.#all().find((each) => each.label === label && each.click);
    if (!entry) throw new Error(`No menu entry "${label}" among: ${this.labels().join(', ')}`);
    // Such entries take no notice of who pressed them.
    (entry.click as () => void)();
  }

  #all(entries = this.entries): Entry[] {
    return entries.flatMap((entry) => {
      const { submenu } = entry;
      return [entry, ...(Array.isArray(submenu) ? this.#all(submenu) : [])];
    });
  }
}
