import { lateCode } from "@/base/late-code";
import { loadAllTexts } from "@/i18n/i18n";
import { latePage } from "@/ui/late-page";
import { latePart } from "@/ui/late-part";

// A person on a phone already reads the first screen while these parts are fetched. One file holds them all, so that
// they arrive together.
const load = () => import("./beside-the-screens");

const desktopSidebar = latePart(async () => (await load()).DesktopSidebar);
const companions = latePart(async () => (await load()).ShellCompanions);

export const DesktopSidebar = desktopSidebar.Part;
export const ShellCompanions = companions.Part;
export const RootErrorFallback = latePart(async () => (await load()).RootErrorFallback).Part;
export const MobileSidebar = latePage(async () => (await load()).MobileSidebar);

const lateScreens = lateCode(async () => {
  const [{ resumeMessages, reopenUnsavedFiles }] = await Promise.all([load(), loadAllTexts()]);
  resumeMessages();
  reopenUnsavedFiles();
});

/**
 * To be awaited before showing a screen whose code is not in the first file. Such a screen needs texts that are loaded
 * later. Messages that were being sent when the app last ended are resumed here too, before anything new can be sent, and
 * texts of files that were being saved.
 */
export const prepareLateScreens = (): Promise<void> => lateScreens.fetch();

/** Has everything come that a wide window shows from the start, and what a compact one may be asked for next. */
export async function fetchLateShell(): Promise<void> {
  await Promise.all([desktopSidebar.fetch(), companions.fetch(), MobileSidebar.fetch()]);
}
