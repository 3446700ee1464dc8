import { z } from 'zod';

/** A rule between the fields of a record. It is asked only once each field is valid by itself. */
export const rule = <Row>(holds: (record: Row) => boolean, message = 'Inconsistent record') =>
  z.refine<Row>(holds, { message, when: ({ issues }) => issues.length === 0 });

type Fault = { message: string; path?: PropertyKey[] };

/** Like `rule`, for records whose faults are told apart: every fault is reported. */
export const faultRule =
  <Row>(findFaults: (record: Row) => Fault[]) =>
  ({ value, issues }: z.core.ParsePayload<Row>) => {
    if (issues.length > 0) return;
    for (const { message, path = [] } of findFaults(value)) {
      issues.push({ code: 'custom', message, path, input: value });
    }
  };

export const isDistinct = (values: readonly unknown[]) => new Set(values).size === values.length;
