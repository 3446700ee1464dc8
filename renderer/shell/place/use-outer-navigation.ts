import { useEffect, useEffectEvent } from 'react';
import { isDialogOpen } from '../../core/controls/dialogs/is-dialog-open.ts';
import { getDesktopBridge } from '../../core/transport/get-desktop-bridge.ts';
import type { Shell } from './use-shell.ts';

const directions: Record<number, 'back' | 'forward' | undefined> = { 3: 'back', 4: 'forward' };
/** How far apart the page and the shell may hear of one press, while neither is busy for long. */
const momentMs = 300;

/** Goes to another place when the mouse's side buttons, the system or a question of an exploration ask for it. */
export function useOuterNavigation({ history, openTool, state }: Shell): void {
  const { projectId } = state;

  const go = useEffectEvent((direction: 'back' | 'forward') => {
    if (!isDialogOpen()) history[direction]();
  });

  useEffect(() => {
    // On Linux the shell tells of a pressed side button, too, mostly while it is down. Who is first counts.
    let pressedAt: number | undefined;
    let wentAt: number | undefined;
    let toldAt = Number.NEGATIVE_INFINITY;
    // With these buttons the browser would leave the page.
    const take = (event: MouseEvent) => {
      const direction = directions[event.button];
      if (!direction) return;
      event.preventDefault();
      event.stopPropagation();
      const now = performance.now();
      if (event.type === 'mousedown') {
        pressedAt = now;
        wentAt = undefined;
      }
      if (event.type !== 'mouseup') return;
      if (pressedAt === undefined || toldAt < pressedAt - momentMs) {
        wentAt = pressedAt && now;
        go(direction);
      }
      pressedAt = undefined;
    };
    const events = ['mousedown', 'mouseup', 'auxclick'] as const;
    for (const name of events) window.addEventListener(name, take, { capture: true });
    const endNavigation = getDesktopBridge().onNavigate((direction) => {
      const now = performance.now();
      if (wentAt !== undefined && now - wentAt < momentMs) return;
      toldAt = now;
      go(direction);
    });
    return () => {
      for (const name of events) window.removeEventListener(name, take, { capture: true });
      endNavigation();
    };
  }, []);

  const showQuestion = useEffectEvent((id: string) => openTool('discovery', id));

  useEffect(() => getDesktopBridge().onDiscoveryAttention((id) => showQuestion(id)), []);

  useEffect(() => {
    // This ends a web run of another project; the page need not know whether there is one.
    getDesktopBridge()
      .selectWebRunProject(projectId || null)
      .catch(() => {});
  }, [projectId]);
}
