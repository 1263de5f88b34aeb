import {
  createContext,
  use,
  useLayoutEffect,
  useState,
  type Dispatch,
  type ReactNode,
  type SetStateAction,
} from "react";
import { View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { useActiveWorkspaceSelection } from "@/replica/workspace/go-to-workspace";
import { WorkspaceDeck, type WorkspaceDeckProps } from "./workspace-deck";

type Visits = readonly WorkspaceDeckProps[];

const VisitsContext = createContext<Dispatch<SetStateAction<Visits>>>(() => {});

/**
 * Holds the page's one deck, over the router's screens. Each visit to a workspace is a screen of its own to the router,
 * so that the browser can go back to it: with a deck in each, every workspace would be there once a visit.
 */
export function WorkspaceDeckHolder({ children }: { children: ReactNode }) {
  const [visits, setVisits] = useState<Visits>([]);
  const visit = visits.at(-1);
  return (
    <VisitsContext value={setVisits}>
      {children}
      <View style={[styles.deck, !visit && styles.hidden]}>
        <WorkspaceDeck selection={visit?.selection ?? null} recoveryRequested={visit?.recoveryRequested ?? false} />
      </View>
    </VisitsContext>
  );
}

/** Shows the workspace of the address for as long as it is mounted. */
export function ShownWorkspace({ recoveryRequested }: Pick<WorkspaceDeckProps, "recoveryRequested">) {
  const setVisits = use(VisitsContext);
  const selection = useActiveWorkspaceSelection();
  // Before the paint, so that nothing else is seen on the way.
  useLayoutEffect(() => {
    const visit = { selection, recoveryRequested };
    setVisits((before) => [...before, visit]);
    return () => setVisits((before) => before.filter((each) => each !== visit));
  }, [setVisits, selection, recoveryRequested]);
  return null;
}

const styles = StyleSheet.create({
  deck: { position: "absolute", top: 0, right: 0, bottom: 0, left: 0 },
  hidden: { display: "none" },
});
