import { createContext, useState, type ComponentType, type Dispatch, type ReactNode, type SetStateAction } from "react";
import { View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import type { WorkspaceDeckProps } from "./workspace-deck";

/** Comes with the first visit, so that other screens don't load it. */
interface WorkspaceVisit extends WorkspaceDeckProps {
  Deck: ComponentType<WorkspaceDeckProps>;
}

type Visits = readonly WorkspaceVisit[];

export const WorkspaceVisitsContext = createContext<Dispatch<SetStateAction<Visits>>>(() => {});

/**
 * Holds the page's one deck, over the router's screens. Each visit to a workspace is a screen of its own to the router,
 * so that the browser can go back to it: with a deck in each, every workspace would be there once a visit.
 */
export function WorkspaceDeckHolder({ children }: { children: ReactNode }) {
  const [visits, setVisits] = useState<Visits>([]);
  const visit = visits.at(-1);
  const [Deck, setDeck] = useState<WorkspaceVisit["Deck"]>();
  if (visit && visit.Deck !== Deck) setDeck(() => visit.Deck);
  return (
    <WorkspaceVisitsContext value={setVisits}>
      {children}
      {Deck && (
        <View style={[styles.deck, !visit && styles.hidden]}>
          <Deck selection={visit?.selection ?? null} recoveryRequested={visit?.recoveryRequested ?? false} />
        </View>
      )}
    </WorkspaceVisitsContext>
  );
}

const styles = StyleSheet.create({
  deck: { position: "absolute", top: 0, right: 0, bottom: 0, left: 0 },
  hidden: { display: "none" },
});
