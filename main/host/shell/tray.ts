import { Menu, nativeImage, Tray } from 'electron';

type TrayOptions = {
  image: string;
  showMainWindow: () => void;
  emergencyStop: () => void;
  beginQuit: () => void;
};

// Held here for good: the icon of a tray that nobody holds vanishes.
let tray: Tray | undefined;

/** Keeps the application in reach while its window is hidden. */
export function createTray(options: TrayOptions): void {
  if (!tray) tray = buildTray(options);
}

function buildTray({ image, showMainWindow, emergencyStop, beginQuit }: TrayOptions): Tray {
  const icon = new Tray(nativeImage.createFromPath(image).resize({ width: 18, height: 18 }));
  icon.setToolTip('Vostrel Desktop 모바일 자동화');
  icon.setContextMenu(
    Menu.buildFromTemplate([
      { label: 'Vostrel 데스크톱 열기', click: showMainWindow },
      { label: '로컬 긴급 중지 (Emergency Stop)', click: emergencyStop },
      { type: 'separator' },
      { label: '앱 완전 종료 (Quit)', click: beginQuit },
    ]),
  );
  icon.on('double-click', showMainWindow);
  return icon;
}
