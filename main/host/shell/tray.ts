import { Menu, nativeImage, Tray } from 'electron';
import type { LocalizedText } from './localized-text.ts';

type TrayOptions = {
  image: string;
  localizedText: LocalizedText;
  showMainWindow: () => void;
  emergencyStop: () => void;
  quit: () => void;
};

// Held here for good: the icon of a tray that nobody holds vanishes.
let tray: Tray | undefined;

/** Keeps the application in reach while its window is hidden. */
export function createTray(options: TrayOptions): void {
  if (!tray) tray = buildTray(options);
}

function buildTray({ image, localizedText: text, ...actions }: TrayOptions): Tray {
  const drawing = nativeImage.createFromPath(image);
  // A template image has the right size, and a second version for sharper displays that resizing would drop.
  const icon = new Tray(drawing.isTemplateImage() ? drawing : drawing.resize({ width: 18, height: 18 }));
  icon.setToolTip(text('desktopTray.tooltip'));
  icon.setContextMenu(
    Menu.buildFromTemplate([
      { label: text('desktopTray.open'), click: actions.showMainWindow },
      { label: text('desktopTray.emergencyStop'), click: actions.emergencyStop },
      { type: 'separator' },
      { label: text('desktopTray.quit'), click: actions.quit },
    ]),
  );
  icon.on('double-click', actions.showMainWindow);
  return icon;
}
