import { router } from "expo-router";
import type { ReactNode } from "react";
import { useTranslation } from "react-i18next";
import { IconButton } from "@/ui/controls/icon-button";
import { ArrowLeft } from "@/ui/icons";
import { passFocusOn } from "@/ui/overlays/pass-focus-on";
import { ScreenHeader } from "./screen-header";
import { ScreenTitle } from "./screen-title";

interface Props {
  title?: string;
  /** Right after the title. */
  titleAccessory?: ReactNode;
  rightContent?: ReactNode;
  /** Left out: back in the router's history. */
  onBack?: () => void;
}

/** The header of a screen that is left the way one came. */
export function BackHeader({ title, titleAccessory, rightContent, onBack = router.back }: Props) {
  return (
    <ScreenHeader
      left={
        <>
          <IconButton
            icon={ArrowLeft}
            label={useTranslation().t("common.actions.back")}
            // It stands where other screens have the menu's button: they hand the focus to each other.
            nativeID="menu-button"
            onPress={() => {
              passFocusOn();
              onBack();
            }}
          />
          {title && <ScreenTitle>{title}</ScreenTitle>}
          {titleAccessory}
        </>
      }
      right={rightContent}
    />
  );
}
