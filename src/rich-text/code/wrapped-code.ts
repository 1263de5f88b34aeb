import { createContext } from "react";

/** Whether code wraps like prose, for readers who must not miss what stands further right. */
export const WrappedCode = createContext(false);
