import type { IncomingHttpHeaders } from 'node:http';
import type { z } from 'zod';
import type { Project } from '../records/projects.ts';
import type { Caller, Callers } from './callers.ts';
import type { Refusal, RefusalKey } from './refusal.ts';
import type { Right } from './rights.ts';
import type { ServiceContext } from './service-context.ts';

export type PathParams<Path extends string> = Path extends `${string}:${infer Name}/${infer Rest}`
  ? { [Key in Name | keyof PathParams<`/${Rest}`>]: string }
  : Path extends `${string}:${infer Name}`
    ? { [Key in Name]: string }
    : Record<never, never>;

/** What a route's work is given; who calls, the project and all input are checked by then. */
export type Call<Path extends string, Query, Body, Who extends Caller, Needs> = {
  params: PathParams<Path>;
  query: Query;
  body: Body;
  headers: IncomingHttpHeaders;
} & ServiceContext &
  Callers[Who] &
  (Needs extends Right ? { project: Project } : Record<never, never>);

export type Rules<Query, Body, Who, Needs> = {
  caller?: Who;
  /** What the caller must be allowed to do in the project that path, query or body names. */
  right?: Needs;
  query?: z.ZodType<Query>;
  body?: z.ZodType<Body>;
  /** The key for a write to an archived project. */
  readOnly?: RefusalKey;
  /** The key for input that does not fit. */
  invalid?: RefusalKey;
  /** Makes the route idempotent; the key is for the same idempotency key with other content. */
  once?: RefusalKey;
  /** The key for a body of more than 4 MB. */
  tooLarge?: RefusalKey;
  /** Gives every refusal the form that this route's callers read. */
  refusal?: (refusal: Refusal) => Refusal;
};

export type Route = {
  method: string;
  path: string;
  rules: Rules<unknown, unknown, Caller, Right | undefined>;
  answer(call: never): unknown;
};

/** What a route returns to answer with another status than 200. */
export class Answer {
  readonly status: number;
  readonly data: unknown;

  constructor(status: number, data: unknown) {
    this.status = status;
    this.data = data;
  }
}

/** Answered as it stands, without the envelope. */
export class Plain {
  readonly status: number;
  readonly headers: Record<string, string>;
  readonly body: string | Uint8Array;

  constructor(body: string | Uint8Array, headers: Record<string, string>, status = 200) {
    this.status = status;
    this.headers = headers;
    this.body = body;
  }
}

const on =
  (method: string) =>
  <
    Path extends string,
    Query = Record<never, never>,
    Body = unknown,
    Who extends Caller = 'user',
    Needs extends Right | undefined = undefined,
  >(
    path: Path,
    rules: Rules<Query, Body, Who, Needs>,
    answer: (call: Call<Path, Query, Body, Who, Needs>) => unknown,
  ): Route => ({ method, path, rules: rules as Route['rules'], answer });

export const get = on('GET');
export const post = on('POST');
export const put = on('PUT');
export const patch = on('PATCH');
export const del = on('DELETE');
