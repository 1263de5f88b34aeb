import { Alert } from "react-native";

/** For what a person has to have read before they go on. */
export function showAlert({ title, message }: { title: string; message: string }): void {
  Alert.alert(title, message);
}
