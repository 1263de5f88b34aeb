import { LanguageSection } from "./language-section";

export function GeneralPage() {
  return <LanguageSection />;
}
