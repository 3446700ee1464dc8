import { type ComponentType, useEffect, useState } from 'react';
import { ScreenBoundary } from '../core/controls/states/screen-boundary.tsx';
import { WorkspaceStateView } from '../core/controls/states/workspace-state-view.tsx';

const preloads: (() => Promise<unknown>)[] = [];

/**
 * A screen whose code is loaded when it first shows, or before by `preloadScreens`. A loaded one shows at once,
 * while React's own `lazy` would keep a placeholder up for a third of a second.
 */
export function lazyScreen<Props extends object>(
  load: () => Promise<ComponentType<Props>>,
): ComponentType<Props> {
  let Screen: ComponentType<Props> | undefined;
  const preload = async () => {
    Screen ??= await load();
  };
  preloads.push(preload);

  // biome-ignore lint/correctness/noComponentHookFactories: called once for each screen, outside any component.
  return function LazyScreen(props: Props) {
    const [, setIsLoaded] = useState(false);
    const [failure, setFailure] = useState<unknown>();
    useEffect(() => {
      if (!Screen) preload().then(() => setIsLoaded(true), setFailure);
    }, []);
    if (Screen)
      return (
        <ScreenBoundary>
          <Screen {...props} />
        </ScreenBoundary>
      );
    return <WorkspaceStateView loading={!failure} error={failure} />;
  };
}

/** Makes the first visit of every screen as quick as the next. */
export async function preloadScreens(): Promise<void> {
  for (const preload of preloads) await preload().catch(() => {});
}
