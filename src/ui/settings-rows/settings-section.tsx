/*
 * Draws the two levels of headings on a settings page: groups hold sections, and sections hold
 * cards. Both hand their title, info and trailing element to the same Header and differ in styles
 * and spacing. A section also reads the page's title from context, to leave out a heading that
 * already stands above it.
 */
import { use, type ReactNode } from "react";
import { Text, View, type StyleProp, type ViewStyle } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { SettingsInfoTip } from "./settings-info-tip";
import { SettingsPageTitleContext } from "./settings-page-title";
import { settingsStyles } from "./settings-styles";

interface SettingsGroupProps {
  title: string;
  /** Explains the title when asked. */
  info?: string;
  /** At the right end of the title's line. */
  trailing?: ReactNode;
  testID?: string;
  style?: StyleProp<ViewStyle>;
  children?: ReactNode;
}

/** A titled block of sections. */
export function SettingsGroup({ style, children, ...header }: SettingsGroupProps) {
  // The caller's style is taken out of the header's props, so it shapes the whole block and not
  // the title line. The testID goes to both: the block carries it, and the header derives the info
  // button's from it.
  return (
    <View testID={header.testID} style={[styles.group, style]}>
      <Header {...header} style={styles.groupHeader} titleStyle={styles.groupTitle} />
      {children}
    </View>
  );
}

interface SettingsSectionProps extends SettingsGroupProps {
  /** Without room below. */
  flush?: boolean;
}

/** A titled block of cards. */
export function SettingsSection({ style, children, flush, ...header }: SettingsSectionProps) {
  // A header with info or a trailing element stays even when its title repeats the page's, because
  // those would vanish with it. Under a page titled "General", a section "General" loses its
  // header, but keeps it once it has info. Without a provider the context is undefined, which
  // equals no title, so the header shows.
  const repeatsPage = use(SettingsPageTitleContext) === header.title && !header.info && !header.trailing;
  return (
    <View testID={header.testID} style={[settingsStyles.section, flush && styles.flush, style]}>
      {!repeatsPage && (
        <Header {...header} style={settingsStyles.sectionHeader} titleStyle={settingsStyles.sectionHeaderTitle} />
      )}
      <View style={styles.cards}>{children}</View>
    </View>
  );
}

interface HeaderProps extends Omit<SettingsGroupProps, "children"> {
  titleStyle: object;
}

/**
 * With the testID "fonts" the info button gets "fonts-info"; without one it gets none.
 */
function Header({ title, info, trailing, testID, style, titleStyle }: HeaderProps) {
  return (
    <View style={[styles.header, style]}>
      <View style={styles.title}>
        <Text role="heading" aria-level={2} style={titleStyle}>
          {title}
        </Text>
        {!!info && <SettingsInfoTip title={title} info={info} testID={testID && `${testID}-info`} />}
      </View>
      {trailing}
    </View>
  );
}

const styles = StyleSheet.create((theme) => ({
  group: { marginBottom: theme.spacing[8] },
  groupHeader: { marginBottom: theme.spacing[4] },
  groupTitle: {
    color: theme.colors.foreground,
    ...theme.text.body,
  },
  flush: { marginBottom: 0 },
  cards: { gap: theme.spacing[3] },
  header: { flexDirection: "row", alignItems: "center", justifyContent: "space-between", gap: theme.spacing[2] },
  title: { flexDirection: "row", alignItems: "center", gap: theme.spacing[2], flexShrink: 1 },
}));
