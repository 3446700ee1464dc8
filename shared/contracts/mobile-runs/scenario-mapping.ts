import { z } from 'zod';
import { DateTime } from '../date-time.ts';
import { AndroidAppBuild } from '../devices/android-app-build.ts';
import { boundedText } from '../primitives.ts';
import { ElementAction } from './scenario-actions.ts';

/** An element of a captured screen that scenarios can refer to. */
export const InspectorMappingTarget = z.strictObject({
  id: boundedText(200),
  screenId: boundedText(200),
  selectorStrategy: z.enum(['resourceId', 'accessibilityId']),
  selectorValue: boundedText(500),
  label: z.string().max(1000),
  role: boundedText(120),
  allowedActions: z.array(ElementAction).min(1).max(5),
  matchCount: z.literal(1),
});
export type InspectorMappingTarget = z.infer<typeof InspectorMappingTarget>;

/** Registers the elements of one screen of one build with the service. */
export const ScenarioMappingRequest = z.strictObject({
  appBuild: AndroidAppBuild,
  projectId: boundedText(200),
  appId: boundedText(200),
  /** When the app's record last changed. */
  appRevision: DateTime,
  sessionId: boundedText(200),
  captureRef: boundedText(200),
  /** Milliseconds since the epoch, as `captureExpiresAt`. */
  capturedAt: z.int().min(0),
  captureExpiresAt: z.int().min(1),
  baseMappingRef: boundedText(200).nullable(),
  targets: z.array(InspectorMappingTarget).min(1).max(200),
});
export type ScenarioMappingRequest = z.infer<typeof ScenarioMappingRequest>;

export const MappingSummary = z.strictObject({
  id: boundedText(200),
  projectId: boundedText(200),
  appId: boundedText(200),
  targetCount: z.int().min(1).max(200),
  capturedAt: DateTime,
  expiresAt: DateTime,
});
export type MappingSummary = z.infer<typeof MappingSummary>;
