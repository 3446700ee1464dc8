import { useDesktopScope } from '../../../core/session/use-desktop-scope.ts';
import { ScenarioEditor } from './scenario-editor.tsx';

import type { ScenarioEditorProps } from './use-scenario-editor.ts';

/** Writes scenarios for test cases; another user or server starts with an empty draft. */
export function ScenarioEditorHost(props: ScenarioEditorProps) {
  const { serverUrl, userId } = useDesktopScope();
  return <ScenarioEditor key={JSON.stringify([serverUrl, userId])} {...props} />;
}
