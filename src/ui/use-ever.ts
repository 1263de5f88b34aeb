import { useState } from "react";

/** True from the first time that the value is. What is rarely needed costs nothing until then. */
export function useEver(value: boolean): boolean {
  const [wasTrue, setWasTrue] = useState(value);
  if (value && !wasTrue) setWasTrue(true);
  return value || wasTrue;
}
