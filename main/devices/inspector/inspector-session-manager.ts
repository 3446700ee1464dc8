import type { z } from 'zod';
import type { ApiProxyReply } from '../../../shared/contracts/channels/api-proxy.ts';
import {
  InspectorMappingRequest,
  type InspectorOpenRequest,
  InspectorSaveRequest,
  InspectorTargetRef,
  type ValidatedTarget,
} from '../../../shared/contracts/devices/inspector.ts';
import type { ScreenCapture } from '../../../shared/contracts/devices/screen-capture.ts';
import type { MappingSummary } from '../../../shared/contracts/mobile-runs/scenario-mapping.ts';
import { InspectorError } from '../hierarchy/inspector-error.ts';
import { DeviceNotLeftError } from '../inspect-lease/device-not-left-error.ts';
import type { OnCapture } from './capture-inspector-screen.ts';
import { toInspectionFailure } from './inspection-failure.ts';
import { OpenInspection, type SaveScenario } from './open-inspection.ts';

/** Takes a capture and leaves the device as soon as `onCapture` is over. */
export type RunInspection = (request: InspectorOpenRequest, onCapture: OnCapture) => Promise<unknown>;

/** One capture, from the request for it until its device has been left. */
type Operation = { inspection?: OpenInspection; left: Promise<unknown>; isOver: boolean };

/** Keeps the device of one capture at a time, so that what is picked on the capture can be checked there. */
export class InspectorSessionManager {
  readonly #run: RunInspection;
  /** Kept after its end, so that a late `close` still learns how it ended. */
  #latest: Operation | undefined;

  constructor(run: RunInspection) {
    this.#run = run;
  }

  async open(request: InspectorOpenRequest): Promise<ScreenCapture> {
    if (this.#latest && !this.#latest.isOver) throw new InspectorError('BUSY');
    const captured = Promise.withResolvers<ScreenCapture>();
    const operation: Operation = { left: captured.promise, isOver: false };
    this.#latest = operation;
    operation.left = this.#run(request, async (held) => {
      held.signal.throwIfAborted();
      operation.inspection = new OpenInspection(held);
      captured.resolve(held.capture);
      await operation.inspection.waitUntilOver();
    }).finally(() => {
      operation.isOver = true;
    });
    operation.left.catch(captured.reject);
    return captured.promise;
  }

  async validate(given: InspectorTargetRef): Promise<ValidatedTarget> {
    return this.#inspection().validate(accept(InspectorTargetRef, given));
  }

  async save(given: InspectorSaveRequest, saveScenario: SaveScenario): Promise<ApiProxyReply> {
    return this.#inspection().save(accept(InspectorSaveRequest, given), saveScenario);
  }

  async registerMapping(given: InspectorMappingRequest): Promise<MappingSummary> {
    return this.#inspection().registerMapping(accept(InspectorMappingRequest, given));
  }

  /** Fails when the device could not be left. Asked again after that, it tries once more. */
  async close(captureId: string): Promise<void> {
    const inspection = this.#inspection();
    if (inspection.captureId !== captureId) throw new InspectorError('STALE_CAPTURE');
    inspection.close();
    const operation = this.#latest;
    if (operation?.isOver) operation.left = operation.left.catch(leaveAgain);
    await operation?.left;
  }

  #inspection(): OpenInspection {
    if (!this.#latest?.inspection) throw new InspectorError('STALE_CAPTURE');
    return this.#latest.inspection;
  }
}

function leaveAgain(failure: unknown): Promise<void> {
  const cause = failure instanceof Error ? failure.cause : undefined;
  if (!(cause instanceof DeviceNotLeftError)) throw failure;
  return cause.leaveAgain().catch((again) => {
    throw toInspectionFailure(again);
  });
}

/** Pages only send back what they were given with a capture, so anything else counts as a stale capture. */
function accept<Request>(schema: z.ZodType<Request>, given: unknown): Request {
  const { success, data } = schema.safeParse(given);
  if (!success) throw new InspectorError('STALE_CAPTURE');
  return data;
}
