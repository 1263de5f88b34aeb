/*
 * Renders the setup sheet while the store holds a pending setup with a source directory, and
 * nothing otherwise. Its key is the creation id, so another setup gets fresh state.
 */
import { Suspense } from "react";
import { useWorkspaceSetupStore } from "@/session/workspace-setup/use-setup-store";
import { lazySheet } from "@/ui/sheets/lazy-sheet";

const { Sheet: WorkspaceSetupSheet } = lazySheet(() => import("./workspace-setup-sheet"));

/** Mounted once. `beginWorkspaceSetup` of the setup store opens it. */
export function WorkspaceSetupDialog() {
  const setup = useWorkspaceSetupStore(({ pendingWorkspaceSetup }) => pendingWorkspaceSetup);
  if (!setup?.sourceDirectory) return null;
  return (
    <Suspense>
      <WorkspaceSetupSheet key={setup.creationId} setup={setup} />
    </Suspense>
  );
}
