/*
 * Shows a round plus button that opens a list of ways to attach something, as a sheet on compact
 * screens. The caller supplies the entries and what each one does; this code holds no state of its
 * own. One translated label serves as the button's accessible name, its tooltip and the title of
 * the sheet.
 */
import type { ReactElement, Ref } from "react";
import { useTranslation } from "react-i18next";
import { View, type HostInstance } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { Plus } from "@/ui/icons";
import { DropdownMenu, DropdownMenuContent, DropdownMenuItem, DropdownMenuTrigger } from "@/ui/menu/dropdown-menu";
import { Tooltip, TooltipContent, TooltipTrigger } from "@/ui/overlays/tooltip";
import { foreground, foregroundMuted, ThemedIcon } from "@/ui/themed-icon";
import { COMPOSER_ICON_SIZE, roundButtonStyle } from "./round-button";

/** A way to attach something. */
export interface AttachmentMenuItem {
  /**
   * Must be unique within the list, since it is the React key and the end of the entry's test id.
   */
  id: string;
  label: string;
  icon?: ReactElement;
  /**
   * Left out, it counts as false, so the entry can be chosen.
   */
  disabled?: boolean;
  onSelect: () => void;
}

interface Props {
  items: readonly AttachmentMenuItem[];
  /**
   * Blocks and dims the button that opens the menu; the entries go by their own flag.
   */
  disabled: boolean;
  /** What opens from here can stand beside it. */
  anchorRef?: Ref<HostInstance> | undefined;
}

/**
 * `anchorRef` sits on a view around the icon, and `collapsable={false}` keeps Android from
 * flattening that view away, which would leave nothing to measure.
 */
export function AttachmentMenu({ items, disabled, anchorRef }: Props) {
  const { t } = useTranslation();
  const label = t("composer.input.addAttachment");
  return (
    <DropdownMenu compactMode="sheet">
      <Tooltip delayDuration={0}>
        <TooltipTrigger asChild triggerRefProp="triggerRef">
          <DropdownMenuTrigger
            accessibilityLabel={label}
            testID="message-input-attach-button"
            disabled={disabled}
            hitSlop={8}
            style={({ pressed }) => roundButtonStyle({ pressed, disabled })}
          >
            {({ hovered, open }) => (
              <View ref={anchorRef} collapsable={false} style={styles.anchor}>
                <ThemedIcon
                  icon={Plus}
                  size={COMPOSER_ICON_SIZE}
                  color={hovered || open ? foreground : foregroundMuted}
                />
              </View>
            )}
          </DropdownMenuTrigger>
        </TooltipTrigger>
        <TooltipContent side="top" offset={8}>
          {label}
        </TooltipContent>
      </Tooltip>
      <DropdownMenuContent
        side="top"
        align="start"
        offset={8}
        minWidth={220}
        sheetTitle={label}
        testID="message-input-attachment-menu"
      >
        {items.map((item) => (
          <DropdownMenuItem
            key={item.id}
            testID={`message-input-attachment-menu-item-${item.id}`}
            leading={item.icon}
            disabled={item.disabled ?? false}
            onSelect={item.onSelect}
          >
            {item.label}
          </DropdownMenuItem>
        ))}
      </DropdownMenuContent>
    </DropdownMenu>
  );
}

const styles = StyleSheet.create({ anchor: { alignItems: "center", justifyContent: "center" } });
