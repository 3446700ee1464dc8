import { createHash } from 'node:crypto';
import {
  type ImageUploadReply,
  ImageUploadRequest,
} from '../../../shared/contracts/channels/image-upload.ts';
import { joinSignals, timeLimit } from '../cancellation/cancellation.ts';
import type { UserSession } from '../session/user-session.ts';
import type { ApiGateway } from './api-gateway.ts';
import { sendToStorage } from './object-store.ts';
import { PendingUpload, StoredUpload } from './upload-session.ts';

const maxUploads = 4;
const storageTimeoutMs = 60_000;

/** Brings a page's image into the object store, between two calls that open and confirm the upload. */
export class PageUploads {
  readonly #session: UserSession;
  readonly #gateway: ApiGateway;
  #running = 0;

  constructor(session: UserSession, gateway: ApiGateway) {
    this.#session = session;
    this.#gateway = gateway;
  }

  async uploadFile(upload: ImageUploadRequest): Promise<ImageUploadReply> {
    const { data: checked } = ImageUploadRequest.safeParse(upload);
    if (!checked) return refusal(400, 'api.error.file.uploadInputInvalid');
    if (this.#running >= maxUploads) return refusal(429, 'api.error.rateLimited');

    const session = this.#session;
    const { generation } = session;
    const controller = session.transfers.begin();
    const hasEnded = () => controller.signal.aborted || session.generation !== generation;
    const assertSameUser = () => {
      if (hasEnded()) throw new Error('The session ended during an upload');
    };
    this.#running += 1;
    try {
      return await this.#upload(checked, controller.signal, assertSameUser);
    } catch {
      return hasEnded()
        ? refusal(401, 'api.error.unauthorized')
        : refusal(502, 'api.error.file.desktopUploadFailed');
    } finally {
      this.#running -= 1;
      session.transfers.end(controller);
    }
  }

  async #upload(
    { bytes, ...file }: ImageUploadRequest,
    signal: AbortSignal,
    assertSameUser: () => void,
  ): Promise<ImageUploadReply> {
    const opened = await this.#post('/api/file/upload-sessions', {
      ...file,
      size: bytes.length,
      checksumSha256: createHash('sha256').update(bytes).digest('base64'),
    });
    assertSameUser();
    if (opened.status < 200 || opened.status > 299) return opened;

    const payload = (opened.data as { data?: unknown } | null)?.data;
    const { data: stored } = StoredUpload.safeParse(payload);
    if (stored) return { status: 200, data: { code: 200, data: stored.file } };

    const pending = PendingUpload.parse(payload);
    const status = await sendToStorage(
      pending,
      new File([bytes], 'upload', { type: file.contentType }),
      joinSignals(signal, timeLimit(storageTimeoutMs)),
    );
    if (status < 200 || status > 299) throw new Error(`The object store answered ${status}`);
    assertSameUser();
    return this.#post(`/api/file/upload-sessions/${pending.uploadId}/complete`);
  }

  async #post(path: string, body?: unknown): Promise<ImageUploadReply> {
    const { status, data } = await this.#gateway.requestApi({ path, method: 'POST', body });
    return { status, data };
  }
}

function refusal(status: number, messageKey: string): ImageUploadReply {
  return { status, data: { code: status, data: null, messageKey } };
}
