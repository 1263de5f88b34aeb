import { useFocusEffect, useIsFocused, useLocalSearchParams } from "expo-router";
import { useCallback, useRef, useState } from "react";
import { RetainedPanelActivity } from "@/ui/retained-panel";
import { NewWorkspaceScreen } from "./new-workspace-screen";

const textOf = (parameter: string | string[] | undefined) => (typeof parameter === "string" ? parameter : undefined);

/**
 * Each address gets a new screen. So does coming back to a screen that has made its workspace, since that one stays
 * locked.
 */
export function NewWorkspaceRoute() {
  const { serverId, dir, name, projectId, draftId } = useLocalSearchParams();
  const origin = {
    serverId: textOf(serverId) ?? "",
    sourceDirectory: textOf(dir),
    displayName: textOf(name),
    projectId: textOf(projectId),
    draftId: textOf(draftId),
  };
  const [visits, setVisits] = useState(0);
  const isDone = useRef(false);
  useFocusEffect(
    useCallback(() => {
      if (!isDone.current) return;
      isDone.current = false;
      setVisits((count) => count + 1);
    }, []),
  );
  return (
    // Below another screen it stays as it is, and rests: nobody would see that its microphone is open.
    <RetainedPanelActivity active={useIsFocused()}>
      <NewWorkspaceScreen
        key={JSON.stringify([visits, ...Object.values(origin).map((value) => value ?? null)])}
        {...origin}
        onDone={() => (isDone.current = true)}
      />
    </RetainedPanelActivity>
  );
}
