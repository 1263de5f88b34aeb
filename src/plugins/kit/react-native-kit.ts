import { FlatList } from "react-native";
import { copyText } from "@/device/clipboard";
import { useRevealedText } from "@/rich-text/reveal/use-revealed-text";
import { FormTextInput } from "@/ui/controls/form-text-input";
import { useToast } from "@/ui/overlays/toast";
import { ScrollView } from "@/ui/scroll-view";
import { PluginIcon } from "../icons/plugin-icon";
import { PluginModal } from "./plugin-modal";

/** What plugins get when they import "@ravaviva/plugin/client/react-native": parts that belong to the app's own look. */
export const pluginReactNativeRuntime = {
  Icon: PluginIcon,
  Modal: PluginModal,
  ScrollView,
  FlatList,
  TextInput: FormTextInput,
  copyText,
  useRevealedText,
  useToast() {
    const { show, error } = useToast();
    return { show, error };
  },
};
