import { useEffect, useEffectEvent } from 'react';
import { isDialogOpen } from '../../core/controls/dialogs/is-dialog-open.ts';
import { getDesktopBridge } from '../../core/transport/get-desktop-bridge.ts';
import type { Shell } from './use-shell.ts';

const directions: Record<number, 'back' | 'forward' | undefined> = { 3: 'back', 4: 'forward' };

/** Goes to another place when the mouse's side buttons, the system or a question of an exploration ask for it. */
export function useOuterNavigation({ history, openTool, state }: Shell): void {
  const { projectId } = state;

  const go = useEffectEvent((direction: 'back' | 'forward') => {
    if (!isDialogOpen()) history[direction]();
  });

  useEffect(() => {
    // With these buttons the browser would leave the page.
    const take = (event: MouseEvent) => {
      const direction = directions[event.button];
      if (!direction) return;
      event.preventDefault();
      event.stopPropagation();
      if (event.type === 'mouseup') go(direction);
    };
    const events = ['mousedown', 'mouseup', 'auxclick'] as const;
    for (const name of events) window.addEventListener(name, take, { capture: true });
    return () => {
      for (const name of events) window.removeEventListener(name, take, { capture: true });
    };
  }, []);

  const showQuestion = useEffectEvent((id: string) => openTool('discovery', id));

  useEffect(() => {
    const bridge = getDesktopBridge();
    const endNavigation = bridge.onNavigate((direction) => go(direction));
    const endAttention = bridge.onDiscoveryAttention((id) => showQuestion(id));
    return () => {
      endNavigation();
      endAttention();
    };
  }, []);

  useEffect(() => {
    // This ends a web run of another project; the page need not know whether there is one.
    getDesktopBridge()
      .selectWebRunProject(projectId || null)
      .catch(() => {});
  }, [projectId]);
}
