import { BottomSheetFlatList, BottomSheetScrollView } from "@gorhom/bottom-sheet";
import type { ReactNode } from "react";
import { ScrollKitContext, type ScrollKit } from "./scroll-kit";

// These take the same props as their namesakes, though their types are worded differently.
const kit = { FlatList: BottomSheetFlatList, ScrollView: BottomSheetScrollView } as unknown as ScrollKit;

export function SheetScrollKit({ children }: { children: ReactNode }) {
  return <ScrollKitContext value={kit}>{children}</ScrollKitContext>;
}
