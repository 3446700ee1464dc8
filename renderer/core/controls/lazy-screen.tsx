import type { ComponentType } from 'react';
import { type LazyPart, loadPart, useLazyPart } from './lazy-part.ts';
import { ScreenBoundary } from './states/screen-boundary.tsx';
import { WorkspaceStateView } from './states/workspace-state-view.tsx';

type Load<Props> = () => Promise<ComponentType<Props>>;

const screens: LazyPart<unknown>[] = [];

/**
 * A screen whose code is loaded when it first shows, or before by `preloadScreens`. A loaded one shows at once,
 * while React's own `lazy` would keep a placeholder up for a third of a second.
 */
export const lazyScreen = <Props extends object>(load: Load<Props>) => lazyComponent(load, true);

/** As `lazyScreen`, for what lies over a screen: it takes no room while it is loading. */
export const lazyDialog = <Props extends object>(load: Load<Props>) => lazyComponent(load, false);

function lazyComponent<Props extends object>(load: Load<Props>, hasRoom: boolean): ComponentType<Props> {
  const screen: LazyPart<ComponentType<Props>> = { load };
  screens.push(screen);

  // biome-ignore lint/correctness/noComponentHookFactories: called once for each screen, outside any component.
  return function LazyComponent(props: Props) {
    const { loaded: Screen, failure } = useLazyPart(screen);
    if (!Screen) return <WorkspaceStateView loading={hasRoom && !failure} error={failure} />;
    return (
      <ScreenBoundary>
        <Screen {...props} />
      </ScreenBoundary>
    );
  };
}

/** Makes the first visit of every screen as quick as the next. */
export async function preloadScreens(): Promise<void> {
  for (const screen of screens) await loadPart(screen).catch(() => {});
}
