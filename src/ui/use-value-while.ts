import { useState } from "react";

/** Follows the value only while told to: what fades away must not change on its way out. */
export function useValueWhile<Value>(isFollowing: boolean, value: Value): Value {
  const [held, setHeld] = useState(() => value);
  if (isFollowing && !Object.is(held, value)) setHeld(() => value);
  return isFollowing ? value : held;
}
