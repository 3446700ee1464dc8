import { z } from 'zod';
import { DiscoveryRef, Sha256Hex } from '../../primitives.ts';
import { isDistinct, rule } from '../../record-rule.ts';
import { ActionType, DiscoveryScrollDirection } from '../discovery-codes.ts';
import { DISCOVERY_LIMITS } from '../discovery-limits.ts';

/** What the AI may still choose on a screen, after what has been tried there. */
export const NavigationConstraints = z
  .strictObject({
    targetKeys: z.record(DiscoveryRef, Sha256Hex).optional(),
    allowedActions: z.array(ActionType).max(4),
    blockedElementRefs: z.array(DiscoveryRef).max(200),
    blockedScrollDirections: z
      .array(
        z.strictObject({
          elementRef: DiscoveryRef,
          directions: z.array(DiscoveryScrollDirection).min(1).max(4),
        }),
      )
      .max(200),
  })
  .check(
    rule(
      ({ targetKeys, allowedActions, blockedElementRefs, blockedScrollDirections }) =>
        Object.keys(targetKeys ?? {}).length <= DISCOVERY_LIMITS.candidates &&
        isDistinct(allowedActions) &&
        isDistinct(blockedElementRefs) &&
        isDistinct(blockedScrollDirections.map(({ elementRef }) => elementRef)) &&
        blockedScrollDirections.every(({ directions }) => isDistinct(directions)),
      'Duplicate navigation constraints',
    ),
  );
export type NavigationConstraints = z.infer<typeof NavigationConstraints>;
