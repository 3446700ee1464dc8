import { z } from 'zod';
import { MobileScenario } from '../mobile-runs/mobile-scenario.ts';
import { boundedText } from '../primitives.ts';

export const InspectorCaptureRequest = z.strictObject({
  projectId: boundedText(200),
  appId: boundedText(200),
  deviceId: boundedText(200),
});
export type InspectorCaptureRequest = z.infer<typeof InspectorCaptureRequest>;

/** Each capture uses up a consent ticket of its own. */
export type InspectorOpenRequest = InspectorCaptureRequest & { consentTicket: string };

/** An element that the user picked on a capture. */
export const InspectorTargetRef = z.strictObject({
  captureId: boundedText(200),
  elementId: boundedText(200),
  /** `xpath` names an element by the words on it. */
  strategy: z.enum(['resourceId', 'accessibilityId', 'xpath']),
});
export type InspectorTargetRef = z.infer<typeof InspectorTargetRef>;

/** A selector that matches one element of the device's current screen. */
export type ValidatedTarget = {
  strategy: InspectorTargetRef['strategy'];
  value: string;
  captureId: string;
  deviceId: string;
};

export const InspectorSaveRequest = z.strictObject({
  projectId: boundedText(200),
  testCaseId: boundedText(200),
  definition: MobileScenario,
  /** The picked element behind each step that has one. */
  targets: z
    .array(z.strictObject({ ...InspectorTargetRef.shape, stepId: boundedText(200) }))
    .min(1)
    .max(100),
});
export type InspectorSaveRequest = z.infer<typeof InspectorSaveRequest>;

export const InspectorMappingRequest = z.strictObject({
  captureId: boundedText(200),
  baseMappingRef: boundedText(200).nullable(),
});
export type InspectorMappingRequest = z.infer<typeof InspectorMappingRequest>;
