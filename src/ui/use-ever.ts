import { useState } from "react";

/** True from the first time that the value is. What few ever need then costs nothing until somebody does. */
export function useEver(value: boolean): boolean {
  const [wasTrue, setWasTrue] = useState(value);
  if (value && !wasTrue) setWasTrue(true);
  return value || wasTrue;
}
