/** The body of every reply of the service; the last three come with failures. */
export type ApiEnvelope<Data> = {
  code: number;
  data: Data;
  messageKey?: string;
  title?: string;
  message?: string;
};

/** Unwraps the payload of a reply; an empty one must fail rather than be shown as "nothing there". */
export function requireData<Data>(data: Data): NonNullable<Data> {
  if (!data) throw new Error('API response data is empty.');
  return data;
}
