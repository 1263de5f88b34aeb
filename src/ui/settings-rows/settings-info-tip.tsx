/*
 * An icon button that shows a short explanation in a tooltip as soon as it is asked for, on
 * desktop and on phones alike. The title is not drawn: it goes into the button's translated label,
 * so that a screen reader can tell which group the icon explains.
 */
import { useTranslation } from "react-i18next";
import { Text } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { Info } from "../icons";
import { Tooltip, TooltipContent, TooltipTrigger } from "../overlays/tooltip";
import { ICON_SIZE } from "../theme/scales";
import { foregroundMuted, ThemedIcon } from "../themed-icon";

interface SettingsInfoTipProps {
  /** Of the group that it explains. */
  title: string;
  info: string;
  /**
   * Lands on the button that opens the tooltip, not on the text within.
   */
  testID?: string;
}

export function SettingsInfoTip({ title, info, testID }: SettingsInfoTipProps) {
  const { t } = useTranslation();
  return (
    <Tooltip delayDuration={0} enabledOnDesktop enabledOnMobile>
      <TooltipTrigger
        accessibilityRole="button"
        accessibilityLabel={t("settings.groupInfo", { title })}
        testID={testID}
        hitSlop={8}
        style={styles.icon}
      >
        <ThemedIcon icon={Info} size={ICON_SIZE.sm} color={foregroundMuted} />
      </TooltipTrigger>
      <TooltipContent side="top" align="start" offset={8}>
        <Text style={styles.info}>{info}</Text>
      </TooltipContent>
    </Tooltip>
  );
}

/**
 * The icon's padding widens what can be pressed, and the negative margin of the same size takes
 * the left part back, so the drawn icon keeps its distance from the title.
 */
const styles = StyleSheet.create((theme) => ({
  icon: { padding: theme.spacing[1], marginLeft: -theme.spacing[1] },
  info: {
    color: theme.colors.foreground,
    ...theme.text.body,
    maxWidth: 280,
  },
}));
