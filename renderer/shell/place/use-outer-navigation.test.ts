import { renderHook } from '@testing-library/react';
import { expect, test, vi } from 'vitest';
import { useOuterNavigation } from './use-outer-navigation.ts';
import type { Shell } from './use-shell.ts';

test.for([
  ['the page alone hears of it', 'down up', 1],
  ['the shell alone tells of it', 'told', 1],
  ['the shell tells while the button is down', 'down told up', 1],
  ['the shell is first', 'told down up', 1],
  ['the shell is late', 'down up told', 1],
  ['a double press', 'down told up down told up', 2],
  ['a double press and a late shell', 'down up told down up told', 2],
  ['a double press that the page alone hears', 'down up down up', 2],
] as const)('a press of the mouse for going back counts once: %s', ([, events, steps]) => {
  let tell = (_direction: 'back' | 'forward') => {};
  vi.stubGlobal('desktopBridge', {
    onNavigate: (listener: typeof tell) => {
      tell = listener;
      return () => {};
    },
    onDiscoveryAttention: () => () => {},
    selectWebRunProject: async () => {},
  });
  const back = vi.fn();
  const { unmount } = renderHook(() =>
    useOuterNavigation({ history: { back }, state: { projectId: 'p1' } } as unknown as Shell),
  );
  for (const event of events.split(' ')) {
    if (event === 'told') tell('back');
    else document.body.dispatchEvent(new MouseEvent(`mouse${event}`, { button: 3, bubbles: true }));
  }
  unmount();
  expect(back).toHaveBeenCalledTimes(steps);
});
