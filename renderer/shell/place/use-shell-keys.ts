import { useEffect, useEffectEvent } from 'react';
import { isDialogOpen } from '../../core/controls/dialogs/is-dialog-open.ts';
import { getDesktopBridge } from '../../core/transport/get-desktop-bridge.ts';
import type { Shell } from './use-shell.ts';

/** The keys that lead to another place from wherever the focus is. */
export function useShellKeys(shell: Shell): void {
  const press = useEffectEvent((event: KeyboardEvent) => {
    if (event.repeat || event.isComposing || isDialogOpen()) return;
    const go = findWay(event, shell);
    if (!go) return;
    event.preventDefault();
    go();
  });

  useEffect(() => {
    const listen = (event: KeyboardEvent) => press(event);
    window.addEventListener('keydown', listen, { capture: true });
    return () => window.removeEventListener('keydown', listen, { capture: true });
  }, []);
}

function findWay(event: KeyboardEvent, shell: Shell): (() => void) | undefined {
  const { history, access, list, isNavigationBlocked } = shell;
  const { code, key, altKey, shiftKey } = event;
  // Some keyboards type characters with Ctrl and Alt together.
  const hasCommand = (event.metaKey || event.ctrlKey) && !altKey;
  const arrow = altKey && !movesCaret(event) ? key : undefined;

  if ((hasCommand && code === 'BracketLeft') || arrow === 'ArrowLeft') return history.back;
  if ((hasCommand && code === 'BracketRight') || arrow === 'ArrowRight') return history.forward;
  if (!hasCommand || shiftKey) return undefined;
  if (key === ',' || code === 'Comma') return access.project.data && shell.requestOpenSettings;
  const project = /^Digit[1-9]$/.test(code) ? list.projects?.[Number(code.at(-1)) - 1] : undefined;
  return project && !isNavigationBlocked ? () => shell.requestChooseProject(project.id) : undefined;
}

/** On macOS the same keys go from word to word in a text. */
function movesCaret({ target }: KeyboardEvent): boolean {
  const isText = target instanceof Element && target.closest('input, textarea, [contenteditable="true"]');
  return getDesktopBridge().platform === 'darwin' && Boolean(isText);
}
