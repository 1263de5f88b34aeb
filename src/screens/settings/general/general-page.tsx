/*
 * Stacks the sections of the general page, with the one about where tabs open shown just in the
 * desktop shell.
 */
import { isDesktopShellRuntime } from "@/device/desktop-bridge";
import { LanguageSection } from "./language-section";
import { OpenLocationSection } from "./open-location-section";
import { SendingSection } from "./sending-section";

export function GeneralPage() {
  return (
    <>
      <LanguageSection />
      <SendingSection />
      {isDesktopShellRuntime() && <OpenLocationSection />}
    </>
  );
}
