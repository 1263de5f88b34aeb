import { createContext, use } from "react";
import { FlatList } from "react-native";
import { ScrollView } from "../scroll-view";

/** The lists and scroll areas that work where one stands. */
export interface ScrollKit {
  FlatList: typeof FlatList;
  ScrollView: typeof ScrollView;
}

/** The lists and scroll views to use here. A sheet that is drawn down by its content brings its own. */
export const ScrollKitContext = createContext<ScrollKit>({ FlatList, ScrollView });

/** For a body that sees to its own scrolling, in a popover or dialog as in a sheet. */
export const useScrollKit = () => use(ScrollKitContext);
