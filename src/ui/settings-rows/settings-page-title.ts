import { createContext } from "react";

/** What stands above the page already. A section with the same title does not repeat it. */
export const SettingsPageTitleContext = createContext<string | undefined>(undefined);
