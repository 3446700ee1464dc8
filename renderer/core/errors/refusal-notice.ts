import { notifications } from '@mantine/notifications';
import { type AxiosRequestConfig, isAxiosError } from 'axios';
import { describeApiError } from './describe-api-error.ts';

type Request = Pick<AxiosRequestConfig, 'method' | 'url'>;

const shown = new Set<string>();
const idOf = ({ method, url }: Request) => `refused ${method?.toUpperCase()} ${url}`;

/** Tells why a request was refused for as long as that holds. It takes no focus. */
export function showRefusal(error: unknown, text = describeApiError(error)): void {
  const id = idOf((isAxiosError(error) && error.config) || {});
  // Otherwise the older reason would stay.
  notifications.hide(id);
  notifications.show({ id, ...text, color: 'red', autoClose: false });
  shown.add(id);
}

/** To be called when a request was answered well: what was said about an earlier attempt no longer holds. */
export function endRefusal(request: Request): void {
  const id = idOf(request);
  if (shown.delete(id)) notifications.hide(id);
}
