import type { ShellState } from './use-shell-state.ts';

/** Names the screen of a project. Another path leads to another one; another query only changes what is open on it. */
export function screenOf({ projectId, view, form }: ShellState): string {
  const [path] = view.target.split('?');
  return [projectId, view.tab, path, form?.kind].join(' ');
}
