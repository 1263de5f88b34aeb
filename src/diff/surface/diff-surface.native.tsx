import { latePage } from "@/ui/late-page";

/** What paints is large, and comes with the first diff. */
export const DiffSurface = latePage(async () => (await import("./skia-diff-surface")).SkiaDiffSurface);
