import type { CSSProperties } from "react";
import { useTranslation } from "react-i18next";
import { copyText } from "@/device/clipboard";
import { Button } from "@/ui/controls/button";
import { useToast } from "@/ui/overlays/toast";
import type { SelectedPlace, TextSelection } from "./text-selection";

interface Props {
  place: SelectedPlace;
  selection: TextSelection;
}

/** Below what a finger has selected, since a finger has no keys to copy it with. */
export function CopyOffer({ place: { x, y }, selection }: Props) {
  const { t } = useTranslation();
  const toast = useToast();
  const copy = () => {
    copyText(selection.readText()).catch(() => toast.error(t("common.errors.unableToCopy")));
    selection.clear();
  };
  return (
    <div style={{ ...styles.place, left: x, top: y }}>
      <Button size="sm" onPress={copy} testID="diff-copy-selection">
        {t("common.actions.copy")}
      </Button>
    </div>
  );
}

const styles = {
  // Above the lines, and above the headers that stay in view.
  place: { position: "absolute", zIndex: 3 },
} satisfies Record<string, CSSProperties>;
