import { isFinalFailure } from '../../transport/is-final-failure.ts';

const pauses = [500, 1500];

/** Sends a request again while it fails for the moment only. For what does no harm when it happens twice. */
export async function repeatPassing<Reply>(send: () => Promise<Reply>): Promise<Reply> {
  for (const pause of pauses) {
    try {
      return await send();
    } catch (error) {
      if (isFinalFailure(error)) throw error;
      await new Promise((resolve) => setTimeout(resolve, pause));
    }
  }
  return send();
}
