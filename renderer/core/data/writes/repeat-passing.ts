import { isAxiosError, isCancel } from 'axios';

const pauses = [500, 1500];

/** Sends a request again while it fails for the moment only. For writes that do no harm when they happen twice. */
export async function repeatPassing<Reply>(send: () => Promise<Reply>): Promise<Reply> {
  for (const pause of pauses) {
    try {
      return await send();
    } catch (error) {
      if (!isPassing(error)) throw error;
      await new Promise((resolve) => setTimeout(resolve, pause));
    }
  }
  return send();
}

function isPassing(error: unknown): boolean {
  if (!isAxiosError(error) || isCancel(error)) return false;
  return !error.response || error.response.status === 429 || error.response.status >= 500;
}
