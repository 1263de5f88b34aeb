/*
 * Shows a menu as a bottom sheet with one page at a time, picked by the menu's path. Opening a
 * sub-page or going back changes that path in the menu's root; the sheet then finds the matching
 * entry in `pages`, or falls back to the root rows. The menu's context and the surface's context
 * are provided again inside the sheet, because its content is drawn outside of the menu's tree.
 * Closing, by whatever way, is a request to the root through `setOpen(false)`, and the sheet
 * follows `open`.
 */
import { BottomSheetScrollView, type BottomSheetBackgroundProps } from "@gorhom/bottom-sheet";
import type { ReactNode } from "react";
import { useTranslation } from "react-i18next";
import { Pressable, Text, View } from "react-native";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import { StyleSheet } from "react-native-unistyles";
import { ChevronLeft } from "../icons";
import { BottomSheet } from "../sheets/bottom-sheet";
import { SpokenWayOut } from "../overlays/spoken-way-out";
import { useOverlayLayer } from "../overlays/overlay-layers";
import { SPACING } from "../theme/scales";
import { foregroundMuted, ThemedIcon } from "../themed-icon";
import { MenuContextProvider, useMenuContext } from "./menu-context";
import { MenuPage } from "./menu-page";
import { MenuKeyboardView } from "./menu-keyboard-view";
import { currentPageId } from "./menu-path";
import type { MenuSurfaceProps } from "./menu-surface-props";
import { MenuSurfaceProvider, useSubAnchors } from "./menu-surface-context";

/**
 * Keeps the last row clear of the system's bottom area: an inset of 34 and a breathing room of 4
 * give 38. With no inset the breathing room is all that remains.
 */
export function getMenuSheetBottomPadding({
  safeAreaBottom,
  breathingRoom,
}: {
  safeAreaBottom: number;
  breathingRoom: number;
}): number {
  return safeAreaBottom + breathingRoom;
}

/** A menu as a sheet from below, one page at a time. */
export default function MenuSheetSurface({ children, pages, testID, sheetTitle }: MenuSurfaceProps) {
  const menu = useMenuContext("MenuSurface");
  // The anchors go unused, as no page stands beside its trigger here. The surface is still needed,
  // because sub-triggers register with it and throw without one.
  const { surface } = useSubAnchors(menu);
  const { top, bottom } = useSafeAreaInsets();
  const id = currentPageId(menu.path);
  // An id that no entry carries gives no page, just as the root path does: the root rows show
  // then, at depth 0 and without a way back.
  const page = pages?.find((entry) => entry.id === id);
  const title = page ? page.title : sheetTitle;
  // The depth given to a page is the path's length, so that a sub-trigger on it opens the next
  // level: with two pages open the rows stand at depth 2. The key changes with the page, which
  // mounts the menu anew instead of reusing the one before.
  return (
    <BottomSheet
      visible={menu.open}
      onClose={() => menu.setOpen(false)}
      enableDynamicSizing
      // Above the longest menu too there is a place to tap beside it.
      topInset={top + SPACING[12]}
      keyboardBehavior="interactive"
      keyboardBlurBehavior="restore"
      backgroundComponent={MenuSheetBackground}
      label={title}
    >
      <MenuContextProvider value={menu}>
        <MenuSurfaceProvider value={surface}>
          <BottomSheetScrollView
            contentContainerStyle={{
              paddingBottom: getMenuSheetBottomPadding({ safeAreaBottom: bottom, breathingRoom: SPACING[1] }),
            }}
            keyboardShouldPersistTaps="handled"
            showsVerticalScrollIndicator={false}
            testID={testID && `${testID}-content`}
          >
            {/* Each page takes the focus anew, since the row that had it has gone. */}
            <SheetMenu key={page?.id}>
              {(page || title) && <MenuSheetHeader title={title ?? ""} onBack={page && menu.goBack} />}
              <MenuPage depth={page ? menu.path.length : 0}>{page ? page.content : children}</MenuPage>
            </SheetMenu>
          </BottomSheetScrollView>
          <SpokenWayOut onClose={() => menu.setOpen(false)} />
        </MenuSurfaceProvider>
      </MenuContextProvider>
    </BottomSheet>
  );
}

/**
 * On the root page `onBack` is undefined and the title stands alone. On a sub-page it leads up a
 * single level, not straight to the root: from a path of two pages to a path of one.
 */
function MenuSheetHeader({ title, onBack }: { title: string; onBack: (() => void) | undefined }) {
  const { t } = useTranslation();
  return (
    <View style={styles.header}>
      {onBack && (
        <Pressable
          testID="menu-sheet-back"
          accessibilityRole="button"
          accessibilityLabel={t("common.back")}
          hitSlop={8}
          onPress={onBack}
          style={styles.back}
        >
          <ThemedIcon icon={ChevronLeft} size={18} color={foregroundMuted} />
        </Pressable>
      )}
      <Text numberOfLines={1} style={styles.title}>
        {title}
      </Text>
    </View>
  );
}

/** Stands inside the sheet, where the keyboard is the menu's before it is the sheet's. */
function SheetMenu({ children }: { children: ReactNode }) {
  // Has to be rendered below the providers inside the sheet, since it reads the menu's context and
  // asks for its overlay layer from there. The trigger's ref is handed on as the place that gets
  // the focus back.
  const { setOpen, triggerRef } = useMenuContext("MenuSurface");
  return (
    <MenuKeyboardView layer={useOverlayLayer("floating")} onClose={() => setOpen(false)} restoreFocusRef={triggerRef}>
      <View role="menu" tabIndex={-1} style={styles.menu}>
        {children}
      </View>
    </MenuKeyboardView>
  );
}

/**
 * The sheet's style comes first so that the colour and the rounded top corners here win over it.
 * Touches pass through, as this is a mere backdrop.
 */
function MenuSheetBackground({ style }: BottomSheetBackgroundProps) {
  return <View pointerEvents="none" style={[style, styles.background]} />;
}

/**
 * The menu can hold the focus as a whole, through `tabIndex={-1}`, so its outline is taken away on
 * the web.
 */
const styles = StyleSheet.create((theme) => ({
  background: {
    backgroundColor: theme.colors.surface0,
    borderTopLeftRadius: theme.borderRadius.xl,
    borderTopRightRadius: theme.borderRadius.xl,
  },
  menu: { _web: { outlineWidth: 0 } },
  header: {
    flexDirection: "row",
    alignItems: "center",
    gap: theme.spacing[2],
    paddingHorizontal: theme.spacing[3],
    paddingVertical: theme.spacing[2],
  },
  back: { width: 24, height: 24, alignItems: "center", justifyContent: "center" },
  title: {
    flexShrink: 1,
    color: theme.colors.foreground,
    ...theme.text.bodyStrong,
  },
}));
