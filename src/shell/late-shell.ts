import { lateCode } from "@/base/late-code";
import { loadAllTexts } from "@/i18n/i18n";
import { latePage } from "@/ui/late-page";
import { latePart } from "@/ui/late-part";

// A person on a phone reads the first screen while these are on their way: together, so that they come in one file.
const load = () => import("./beside-the-screens");

const desktopSidebar = latePart(async () => (await load()).DesktopSidebar);
const companions = latePart(async () => (await load()).ShellCompanions);

export const DesktopSidebar = desktopSidebar.Part;
export const ShellCompanions = companions.Part;
export const RootErrorFallback = latePart(async () => (await load()).RootErrorFallback).Part;
export const MobileSidebar = latePage(async () => (await load()).MobileSidebar);

const lateScreens = lateCode(async () => {
  const [{ resumeMessages }] = await Promise.all([load(), loadAllTexts()]);
  resumeMessages();
});

/**
 * To be awaited before a screen is shown that the first file lacks. It needs texts that come later, and what was being
 * sent when the app ended is taken up before anything else can be sent.
 */
export const prepareLateScreens = (): Promise<void> => lateScreens.fetch();

/** Has everything come that a wide window shows from the start, and what a compact one may be asked for next. */
export async function fetchLateShell(): Promise<void> {
  await Promise.all([desktopSidebar.fetch(), companions.fetch(), MobileSidebar.fetch()]);
}
