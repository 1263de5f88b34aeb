import { useEffect, useState, type ReactNode } from "react";

const MOMENT = 1000;

/** For what is only worth a word when it lasts: most waiting is over before it can be read. */
export function AfterAMoment({ children }: { children: ReactNode }) {
  const [isOver, setOver] = useState(false);
  useEffect(() => {
    const timer = setTimeout(() => setOver(true), MOMENT);
    return () => clearTimeout(timer);
  }, []);
  return isOver ? children : null;
}
