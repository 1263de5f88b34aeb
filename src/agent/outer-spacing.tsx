import { createContext, use, type ReactNode } from "react";

const OuterSpacingContext = createContext(false);

interface Props {
  disableOuterSpacing: boolean;
  children: ReactNode;
}

/** For lists that set the gaps between a conversation's items themselves. */
export function MessageOuterSpacingProvider({ disableOuterSpacing, children }: Props) {
  return <OuterSpacingContext value={disableOuterSpacing}>{children}</OuterSpacingContext>;
}

/** Whether an item leaves out its outer margins: by its own flag, and without one as the list around it asks. */
export function useDisableOuterSpacing(disableOuterSpacing: boolean | undefined): boolean {
  const inherited = use(OuterSpacingContext);
  return disableOuterSpacing ?? inherited;
}
