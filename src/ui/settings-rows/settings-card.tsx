import { Children, isValidElement, type ReactNode } from "react";
import { View } from "react-native";
import { settingsStyles } from "./settings-styles";

/** Rows with a thin line between them. A row left out leaves neither a gap nor a second line. */
export function SettingsCard({ children, testID }: { children?: ReactNode; testID?: string }) {
  return (
    <View testID={testID} style={settingsStyles.card}>
      {Children.toArray(children).map((row, index) => (
        <View key={isValidElement(row) ? row.key : index} style={index > 0 && settingsStyles.rowBorder}>
          {row}
        </View>
      ))}
    </View>
  );
}
