import { useState } from 'react';

/** Keeps the former value until what belongs to the new one has been read. */
export function useSettled<Value>(value: Value, isPending: boolean): Value {
  const [settled, setSettled] = useState(value);
  if (!isPending && settled !== value) setSettled(value);
  return isPending ? settled : value;
}
