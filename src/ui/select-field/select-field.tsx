/*
 * Lets somebody pick one value: a pressable trigger shows the current display and opens a Combobox
 * with the options. The Combobox reports a choice by id, so the component translates both ways,
 * from `value` to the id of the matching option, and from a chosen id back to the option whose
 * value goes to `onChange`. The choice itself belongs to the caller. Kept here are the open, focus
 * and hover states and the last list that was not an empty one still loading.
 */
import { useRef, useState, type ReactElement, type ReactNode } from "react";
import { useTranslation } from "react-i18next";
import { Pressable, View, type HostInstance } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { firstOfEach } from "@/base/first-of-each";
import { Combobox } from "../combobox/combobox";
import { ComboboxItem } from "../combobox/combobox-item";
import type { ComboboxOption } from "../combobox/combobox-options";
import { Field } from "../controls/field";
import { SelectFieldTrigger, type SelectFieldDisplay } from "./select-field-trigger";

/** Callers may add fields of their own for the rows that they draw. */
export interface SelectFieldOption<Value> extends ComboboxOption {
  /** What is told when it is chosen. */
  value: Value;
  /**
   * Reaches the row only where the standard ComboboxItem is drawn; a `renderOption` has to apply
   * it itself.
   */
  testID?: string;
}

interface RowState<Option> {
  option: Option;
  selected: boolean;
  active: boolean;
  onPress: () => void;
}

interface Props<Value, Option extends SelectFieldOption<Value>> {
  label: string;
  /** Null: nothing is chosen. */
  value: Value | null;
  /** What the field shows of it: the list may not hold it, or not yet. */
  selectedDisplay?: SelectFieldDisplay | null;
  options: readonly Option[];
  /**
   * Gets the display along with the value, so that the caller can keep it and pass it back as
   * `selectedDisplay` even when the list no longer holds the option.
   */
  onChange: (value: Value, display: SelectFieldDisplay) => void;
  placeholder?: string;
  emptyText?: string;
  /** The list is on its way. Until then the one from before is on offer. */
  loading?: boolean;
  disabled?: boolean;
  hint?: string;
  error?: string;
  searchable?: boolean;
  searchPlaceholder?: string;
  /** Of the list. */
  title?: string;
  size?: "sm" | "md";
  /** For values that are made afresh each time. */
  getValueKey?: (value: Value) => unknown;
  renderOption?: (row: RowState<Option>) => ReactElement;
  triggerLeading?: ReactNode;
  /** False: without label, hint and error. */
  field?: boolean;
  testID?: string;
  triggerTestID?: string;
}

/**
 * The default key is the value itself, compared with ===. That suits strings and numbers; two
 * objects with equal content would not match, which is what `getValueKey` is for.
 */
const itself = (value: unknown) => value;

/** A form's choice from a list. */
export function SelectField<Value, Option extends SelectFieldOption<Value> = SelectFieldOption<Value>>({
  label,
  value,
  selectedDisplay,
  options,
  onChange,
  placeholder,
  emptyText,
  loading = false,
  disabled = false,
  hint,
  error,
  searchable = false,
  searchPlaceholder,
  title = label,
  size = "md",
  getValueKey = itself,
  renderOption,
  triggerLeading,
  field = true,
  testID,
  triggerTestID,
}: Props<Value, Option>) {
  const { t } = useTranslation();
  const anchor = useRef<HostInstance>(null);
  const [isOpen, setOpen] = useState(false);
  const [isFocused, setFocused] = useState(false);
  const [isHovered, setHovered] = useState(false);
  const [known, setKnown] = useState(options);
  const isWaiting = loading && options.length === 0;
  // Set while rendering, so React runs the component again at once with the same props. By then
  // `known` is `options`, and it stops after that one pass. An empty list that is still loading is
  // never stored: with three options known, a reload that starts from [] goes on offering those
  // three, while [] without `loading` empties the list.
  if (!isWaiting && known !== options) setKnown(options);
  const offered = firstOfEach(isWaiting ? known : options, ({ id }) => id);

  const key = value === null ? undefined : getValueKey(value);
  // Null is sorted out first, so `getValueKey` never receives it, and an option whose key happens
  // to be undefined is not taken for the choice.
  const selected = value === null ? undefined : offered.find((option) => getValueKey(option.value) === key);
  const shown = selectedDisplay?.label ?? placeholder ?? "";
  const control = (
    <>
      <Pressable
        ref={anchor}
        role="button"
        aria-label={`${label} (${shown})`}
        aria-expanded={isOpen}
        aria-disabled={disabled}
        testID={triggerTestID}
        disabled={disabled}
        onPress={() => setOpen(!isOpen)}
        onFocus={() => setFocused(true)}
        onBlur={() => setFocused(false)}
        onHoverIn={() => setHovered(true)}
        onHoverOut={() => setHovered(false)}
        style={styles.ring}
      >
        {({ pressed }) => (
          <SelectFieldTrigger
            display={selectedDisplay}
            placeholder={placeholder}
            hovered={isHovered}
            focused={isFocused}
            active={pressed || isOpen}
            disabled={disabled}
            loading={loading}
            leading={triggerLeading}
            size={size}
          />
        )}
      </Pressable>
      <Combobox<Option>
        options={offered}
        value={selected?.id ?? ""}
        onSelect={(id) => {
          // An id that is no longer on offer is ignored, and `onChange` is not called.
          const option = offered.find((each) => each.id === id);
          if (option) onChange(option.value, { label: option.label, description: option.description });
        }}
        searchable={searchable}
        searchPlaceholder={searchPlaceholder}
        emptyText={isWaiting && offered.length === 0 ? t("common.states.loading") : emptyText}
        title={title}
        open={isOpen}
        onOpenChange={setOpen}
        anchorRef={anchor}
        renderOption={({ option, ...row }) => {
          // The row's option is typed as a plain ComboboxOption, so the caller's own fields are
          // fetched from the offered one with the same id. A row without such an option is drawn
          // as a standard item even when `renderOption` is given.
          const own = offered.find(({ id }) => id === option.id);
          if (own && renderOption) return renderOption({ option: own, ...row });
          const { label: name, description, kind } = option;
          return <ComboboxItem {...row} label={name} description={description} kind={kind} testID={own?.testID} />;
        }}
      />
    </>
  );
  if (!field) return <View testID={testID}>{control}</View>;
  // The description of the current choice, where there is one, takes the place of the general
  // hint.
  return (
    <Field label={label} hint={selectedDisplay?.description ?? hint} error={error} testID={testID}>
      {control}
    </Field>
  );
}

const styles = StyleSheet.create(({ borderRadius }) => ({
  /** The focus is drawn around it. */
  ring: { borderRadius: borderRadius.lg },
}));
