/*
 * Adds `dataSet` to the props of views and texts. The import makes this extend React Native's
 * types instead of replacing them.
 */
import "react-native";

declare module "react-native" {
  interface ViewProps {
    dataSet?: Record<string, string>;
  }
  interface TextProps {
    dataSet?: Record<string, string>;
  }
}
