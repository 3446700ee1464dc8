import {
  type ActionType,
  DiscoveryScrollDirection,
} from '../../../shared/contracts/discovery/discovery-codes.ts';
import { DiscoveryContractError } from '../../../shared/contracts/discovery/discovery-contract-error.ts';
import type { DiscoveryCandidate } from '../../../shared/contracts/discovery/exploring/discovery-observation.ts';
import type { NavigationConstraints } from '../../../shared/contracts/discovery/exploring/navigation-constraints.ts';
import type { MobilePlatform } from '../../../shared/contracts/primitives.ts';
import type { ActionLoopGuard, DeviceAction, ScreenState } from './action-guard.ts';

type Offer = { candidates: DiscoveryCandidate[]; navigationConstraints: NavigationConstraints };

/** Leaves out what the guard would refuse, so that the AI does not choose it in the first place. */
export function offerActions(
  guard: ActionLoopGuard,
  state: ScreenState,
  found: readonly DiscoveryCandidate[],
  targetKeys: Readonly<Record<string, string>>,
  platform: MobilePlatform,
): Offer {
  const isAllowed = (action: DeviceAction, elementRef?: string): boolean => {
    try {
      guard.assertAllowed(state, action, (elementRef && targetKeys[elementRef]) || null);
      return true;
    } catch (error) {
      if (error instanceof DiscoveryContractError && refusals.includes(error.code)) return false;
      throw error;
    }
  };

  const candidates: DiscoveryCandidate[] = [];
  const blockedElementRefs: string[] = [];
  const blockedScrollDirections: NavigationConstraints['blockedScrollDirections'] = [];
  for (const candidate of found) {
    const { elementRef } = candidate;
    const blocked = candidate.allowedActions.includes('SCROLL')
      ? DiscoveryScrollDirection.options.filter(
          (direction) => !isAllowed({ type: 'SCROLL', elementRef, direction }, elementRef),
        )
      : [];
    if (blocked.length > 0) blockedScrollDirections.push({ elementRef, directions: blocked });
    const allowedActions = candidate.allowedActions.filter((type) =>
      type === 'TAP'
        ? isAllowed({ type, elementRef }, elementRef)
        : blocked.length < DiscoveryScrollDirection.options.length,
    );
    if (allowedActions.length > 0) candidates.push({ ...candidate, allowedActions });
    else blockedElementRefs.push(elementRef);
  }

  const isOffered = (type: 'TAP' | 'SCROLL') =>
    candidates.some(({ allowedActions }) => allowedActions.includes(type));
  const possible: [ActionType, boolean][] = [
    ['TAP', isOffered('TAP')],
    ['SCROLL', isOffered('SCROLL')],
    ['BACK', platform !== 'ios' && isAllowed({ type: 'BACK' })],
    ['WAIT', isAllowed({ type: 'WAIT', waitMs: 250 })],
  ];
  const allowedActions = possible.filter(([, isPossible]) => isPossible).map(([type]) => type);
  const offeredKeys = Object.fromEntries(
    found.map(({ elementRef }) => [elementRef, targetKeys[elementRef] ?? '']),
  );
  return {
    candidates,
    navigationConstraints: {
      targetKeys: offeredKeys,
      allowedActions,
      blockedElementRefs,
      blockedScrollDirections,
    },
  };
}

const refusals = ['APP_BLOCKED', 'QUOTA_EXCEEDED'];
