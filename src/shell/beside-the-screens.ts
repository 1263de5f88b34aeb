// In here, so that the texts of all later screens come with what those need anyway.
import "@/i18n/catalogs/en";

export { DesktopSidebar } from "@/sidebar/frame/desktop-sidebar";
export { MobileSidebar } from "@/sidebar/frame/mobile-sidebar";
export { reopenUnsavedFiles } from "./reopen-unsaved-files";
export { resumeMessages } from "./resume-messages";
export { RootErrorFallback } from "./root-error-fallback";
export { ShellCompanions } from "./shell-companions";
