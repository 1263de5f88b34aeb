import { BottomSheetFlatList, BottomSheetScrollView } from "@gorhom/bottom-sheet";
import type { ReactNode } from "react";
import { ScrollKitContext, type ScrollKit } from "./scroll-kit";

// They take what their namesakes take, though their types say it in other words.
const kit = { FlatList: BottomSheetFlatList, ScrollView: BottomSheetScrollView } as unknown as ScrollKit;

export function SheetScrollKit({ children }: { children: ReactNode }) {
  return <ScrollKitContext value={kit}>{children}</ScrollKitContext>;
}
