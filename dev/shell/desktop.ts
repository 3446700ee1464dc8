import type { Display, NativeTheme, Point, Rectangle, Screen } from 'electron';
import { resume, theBrowser } from './browser.ts';
import { options } from './options.ts';

/** The display and the colours of this desktop, known once the browser runs. */
const desktop = { workArea: { x: 0, y: 0, ...options.display }, isDark: options.darkTheme };

/** Reads both from a hidden window, as the application asks before it has one of its own. */
export async function readDesktop(): Promise<void> {
  if (options.presence !== 'window') return;
  const page = await theBrowser().openPage('about:blank#desktop', { isMinimized: true });
  void resume(page);
  const { result } = await page.session.send('Runtime.evaluate', {
    expression: `({
      workArea: {
        x: screen.availLeft, y: screen.availTop, width: screen.availWidth, height: screen.availHeight },
      isDark: matchMedia('(prefers-color-scheme: dark)').matches })`,
    returnByValue: true,
  });
  Object.assign(desktop, result.value);
  await theBrowser().browser.send('Target.closeTarget', { targetId: page.id });
}

export const screen = {
  getCursorScreenPoint: (): Point => ({ x: desktop.workArea.x, y: desktop.workArea.y }),
  getDisplayNearestPoint: (_point: Point) => display(),
  getPrimaryDisplay: () => display(),
  getAllDisplays: () => [display()],
} satisfies Pick<
  Screen,
  'getCursorScreenPoint' | 'getDisplayNearestPoint' | 'getPrimaryDisplay' | 'getAllDisplays'
>;

/** Another display takes the place of the one that was there; as on Windows, hidden windows stay where they are. */
export function exchangeDisplay(workArea: Rectangle): void {
  desktop.workArea = workArea;
}

function display(): Display {
  const bounds: Rectangle = desktop.workArea;
  return { id: 1, bounds, workArea: bounds, scaleFactor: 1 } as Display;
}

export const nativeTheme = {
  get shouldUseDarkColors() {
    return desktop.isDark;
  },
} satisfies Pick<NativeTheme, 'shouldUseDarkColors'>;
