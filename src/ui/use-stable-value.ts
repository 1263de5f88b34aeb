import { dequal } from "dequal";
import { useState } from "react";

/** The value from before for as long as the new one is equal to it, however deep. Functions are equal to themselves. */
export function useStableValue<Value>(value: Value): Value {
  const [keep] = useState(() => createKeeper(value));
  return keep(value);
}

function createKeeper<Value>(first: Value): (value: Value) => Value {
  let kept = first;
  return (value) => {
    if (!dequal(kept, value)) kept = value;
    return kept;
  };
}
