import { AxiosError, AxiosHeaders, type AxiosResponse } from 'axios';

/** A failure of the main process that reads like one of the service, so that the same dialogs explain it. */
export function serviceLikeError(message: string, status: number, data: unknown): AxiosError {
  const config = { headers: new AxiosHeaders() };
  const response: AxiosResponse = { status, statusText: '', headers: {}, data, config };
  const code = status >= 500 ? AxiosError.ERR_BAD_RESPONSE : AxiosError.ERR_BAD_REQUEST;
  return new AxiosError(message, code, undefined, undefined, response);
}
