/*
 * Draws the name and colour fields for one label. The draft belongs to the parent: changes go up
 * through the callbacks. The colour comes back as a controlled value, whereas the name field only
 * starts from its prop and then holds its own text.
 */
import { useTranslation } from "react-i18next";
import type { WorkspaceLabelColor } from "@/protocol/workspace-labels";
import { Field } from "@/ui/controls/field";
import { FormTextInput } from "@/ui/controls/form-text-input";
import { useIsCompactFormFactor } from "@/ui/use-compact-form-factor";
import { WorkspaceLabelSwatchRow } from "@/ui/workspace-labels/workspace-label-swatch-row";

interface Props {
  /** What the field starts with. */
  name: string;
  color: WorkspaceLabelColor;
  disabled: boolean;
  /**
   * Called as the text changes, because `onSubmit` carries no value: whoever submits relies on the
   * name reported here.
   */
  onChangeName: (name: string) => void;
  onChangeColor: (color: WorkspaceLabelColor) => void;
  onSubmit: () => void;
}

export function WorkspaceLabelEditView({ name, color, disabled, onChangeName, onChangeColor, onSubmit }: Props) {
  const { t } = useTranslation();
  // A compact screen gets the larger field and no automatic focus, which on a phone would bring up
  // the keyboard at once.
  const isCompact = useIsCompactFormFactor();
  return (
    <>
      <Field label={t("workspaceLabels.manage.name")}>
        <FormTextInput
          size={isCompact ? "md" : "sm"}
          // The button that led here is gone, and the keyboard's focus with it.
          autoFocus={!isCompact}
          initialValue={name}
          editable={!disabled}
          autoCapitalize="none"
          autoCorrect={false}
          onChangeText={onChangeName}
          onSubmitEditing={onSubmit}
          testID="workspace-label-manager-name"
        />
      </Field>
      <Field label={t("workspaceLabels.manage.color")}>
        <WorkspaceLabelSwatchRow
          value={color}
          onChange={onChangeColor}
          disabled={disabled}
          testID="workspace-label-manager-colors"
        />
      </Field>
    </>
  );
}
