import { isFinalFailure } from '../../transport/is-final-failure.ts';

const shortly = [500, 1500];
/** For one of many, where a short break of the network would cost all others. */
export const patiently = [500, 1500, 3000, 5000];

/** Sends a request again while it fails for the moment only. For what does no harm when it happens twice. */
export async function repeatPassing<Reply>(send: () => Promise<Reply>, pauses = shortly): Promise<Reply> {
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
