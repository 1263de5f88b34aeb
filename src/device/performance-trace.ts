import { isProfileBuild } from "./build-flavour";
import { requireOptionalNativeModule } from "./native-module";

interface NativeTrace {
  beginSection: (name: string) => void;
  endSection: () => void;
}

/** Part of builds that are made to be measured. */
const nativeTrace = requireOptionalNativeModule<NativeTrace>("RuvakNativeTrace");

function formatSectionName(name: string, attributes?: Record<string, string>): string {
  if (!attributes) return name;
  const pairs = Object.entries(attributes).map(([key, value]) => `${key}=${value}`);
  return `${name}|${pairs.join(";")}`;
}

/** Sections of the phone's own trace. Ask `isEnabled` first: it says whether a trace is being recorded. */
export const nativePerformanceTrace = {
  isEnabled: () => isProfileBuild && nativeTrace !== null,
  beginSection: (name: string, attributes?: Record<string, string>) =>
    nativeTrace?.beginSection(formatSectionName(name, attributes)),
  endSection: () => nativeTrace?.endSection(),
};

/** Marks a moment. */
export function traceInstant(name: string, attributes?: Record<string, string>): void {
  if (!nativePerformanceTrace.isEnabled()) return;
  nativePerformanceTrace.beginSection(name, attributes);
  nativePerformanceTrace.endSection();
}
