import type { ChannelMap, EventMap, RequestChannel } from '../../../shared/contracts/channels/channel-map.ts';
import type { RequestOrigin } from '../windows/sender-check.ts';

/** The page that made a request; it may be gone before its answer is ready. */
export type RequestingPage = {
  isDestroyed(): boolean;
  setBackgroundThrottling(isAllowed: boolean): void;
  send<Event extends keyof EventMap>(event: Event, ...values: EventMap[Event]): void;
};

/** Answers one channel. A failure reaches the page as an error whose message holds this one's message. */
type Handler<Channel extends RequestChannel> = (
  argument: Parameters<ChannelMap[Channel]>[0],
  page: RequestingPage,
) => ReturnType<ChannelMap[Channel]> | Promise<ReturnType<ChannelMap[Channel]>>;

/** One handler for each channel of a domain: `Handlers<'auth'>` answers every `auth:` request. */
export type Handlers<Domain extends string> = {
  [Channel in RequestChannel as Channel extends `${Domain}:${string}` ? Channel : never]: Handler<Channel>;
};

export type RequestRegistry = {
  handle(channel: string, listener: (event: RequestOrigin, argument: unknown) => unknown): void;
};
