import { useState } from "react";

/** True from the first time that the value is, and ever after. */
export function useLatchedBoolean(value: boolean): boolean {
  const [isLatched, setIsLatched] = useState(value);
  if (value && !isLatched) setIsLatched(true);
  return isLatched || value;
}
