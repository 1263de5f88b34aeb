/*
 * Tries out one combobox under many combinations of props, and shows its row component by itself
 * in fixed states. Each Picker owns an anchor, an open flag, a value and a counter: its button
 * opens the combobox, a selection stores the id and raises the counter, and the button's text
 * shows both. The option lists sit at module level, so pickers can share a list without sharing a
 * selection.
 */
import { useRef, useState } from "react";
import { Text, View, type HostInstance } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { Combobox } from "@/ui/combobox/combobox";
import { ComboboxItem } from "@/ui/combobox/combobox-item";
import type { ComboboxOption } from "@/ui/combobox/combobox-options";
import type { ComboboxProps } from "@/ui/combobox/combobox-props";
import { Button } from "@/ui/controls/button";
import { Rocket } from "@/ui/icons";
import { foregroundMuted, ThemedIcon } from "@/ui/themed-icon";
import { Exhibit, Row } from "./_layout";

/**
 * Typing "main" has three labels to find: one that equals it, one with it inside "domain" and one
 * with it after a slash. The last option's id differs from its label, so after choosing it the
 * button reads "release" while the row reads "release/2026-12".
 */
const branches: ComboboxOption[] = [
  { id: "main", label: "main", description: "2 hours ago" },
  { id: "develop", label: "develop", description: "yesterday" },
  { id: "fix/login-domain", label: "fix/login-domain", description: "3 days ago" },
  { id: "feature/main-menu", label: "feature/main-menu", description: "a week ago" },
  { id: "release", label: "release/2026-12", description: "frozen for the end of the year, ask before you push to it" },
];
const hosts: ComboboxOption[] = [
  { id: "studio", label: "Studio" },
  { id: "laptop", label: "Laptop" },
];
const files: ComboboxOption[] = [
  { id: "src", label: "src", kind: "directory" },
  { id: "src/ui", label: "src/ui", kind: "directory" },
  { id: "README.md", label: "README.md", kind: "file" },
];
/**
 * Ids count from 0 and labels from 1, so the picker that starts at "m30" has "Model 31" selected.
 * The list is built once, when the module loads, not on each render.
 */
const models = Array.from({ length: 5000 }, (_, index) => ({ id: `m${index}`, label: `Model ${index + 1}` }));
const nothing: ComboboxOption[] = [];

/**
 * Keeps no state, so opening or changing a Picker renders that Picker alone and the inline
 * elements and callbacks passed to it stay the same objects. The pickers under "Upward" sit below
 * a padding of 240, which gives their lists room above the buttons.
 */
export default function ComboboxPage() {
  return (
    <>
      <Exhibit title="Pickers">
        <Row>
          <Picker name="Branch" options={branches} first="main" allowCustomValue customValueDescription="New branch" />
          <Picker name="Host" options={hosts} first="laptop" searchable={false} desktopLockWidth />
          <Picker name="File" options={files} desktopMinWidth={320} />
          <Picker name="Model" options={models} first="m30" />
          <Picker name="Nothing" options={nothing} emptyText="No hosts yet." />
        </Row>
        <Row>
          <Picker
            name="Several"
            options={branches}
            keepOpenOnSelect
            footer={
              <Button size="sm" variant="ghost">
                Manage branches
              </Button>
            }
            stickyHeader={<Text style={styles.note}>Stays open after a choice</Text>}
          />
          <Picker
            name="Profile"
            options={hosts}
            first="studio"
            renderOption={({ option, ...row }) => (
              <ComboboxItem
                {...row}
                label={option.label}
                leadingSlot={<ThemedIcon icon={Rocket} size={16} color={foregroundMuted} />}
                trailingSlot={<Text style={styles.muted}>online</Text>}
              />
            )}
          />
          <Picker name="Own body" options={nothing} header={{ title: "Own body", search: { onChange: () => {} } }}>
            <Text style={styles.note}>A body of the caller's own.</Text>
          </Picker>
        </Row>
      </Exhibit>
      <Exhibit title="Rows">
        <View style={styles.rows}>
          <ComboboxItem label="Plain" description="with a description" onPress={() => {}} />
          <ComboboxItem label="Selected" selected onPress={() => {}} />
          <ComboboxItem label="Active" active onPress={() => {}} />
          <ComboboxItem label="Disabled" disabled kind="file" onPress={() => {}} />
          <ComboboxItem
            label="A very long label that has no room for its description and is cut"
            description="never seen"
            kind="directory"
            selected
            onPress={() => {}}
          />
        </View>
      </Exhibit>
      <Exhibit title="Upward">
        <View style={styles.bottom}>
          <Picker name="Above" options={branches} first="main" optionsPosition="above-search" allowCustomValue />
          <Picker name="Top" options={branches} first="develop" desktopPlacement="top-start" />
          <Picker name="Fades" options={branches} desktopPreventInitialFlash={false} desktopFixedHeight={300} />
        </View>
      </Exhibit>
    </>
  );
}

/**
 * The four omitted props belong to Picker, so a caller can't pass them. A title or onOpenChange
 * would still type-check, but Picker sets both after the spread, and its own win.
 */
type PickerProps = Omit<ComboboxProps, "value" | "onSelect" | "anchorRef" | "open"> & { name: string; first?: string };

function Picker({ name, first = "", ...combobox }: PickerProps) {
  // Wraps the button and is null until the first mount. The combobox gets the ref itself rather
  // than its current value, so it can read the element later, once there is one.
  const anchor = useRef<HostInstance>(null);
  const [open, setOpen] = useState(false);
  const [value, setValue] = useState(first);
  // Counts calls of onSelect, not different values: choosing "main" twice leaves the value as it
  // was but raises the count by two, which makes a repeated choice visible.
  const [choices, setChoices] = useState(0);
  return (
    <View ref={anchor}>
      <Button
        variant="outline"
        size="sm"
        accessibilityLabel={name}
        accessibilityState={{ expanded: open }}
        onPress={() => setOpen(true)}
      >
        {`${name}: ${value || "none"} (${choices})`}
      </Button>
      <Combobox
        {...combobox}
        title={name}
        anchorRef={anchor}
        open={open}
        onOpenChange={setOpen}
        value={value}
        onSelect={(id) => {
          // Stores whatever id arrives, without looking it up in the options, so a custom value is
          // kept as well. The open flag isn't touched here; it goes back to false just through
          // onOpenChange, which leaves closing after a choice, or staying open with
          // keepOpenOnSelect, to the combobox.
          setValue(id);
          setChoices(choices + 1);
        }}
      />
    </View>
  );
}

const styles = StyleSheet.create(({ colors, spacing, text }) => ({
  note: { padding: spacing[3], color: colors.foregroundMuted, ...text.caption },
  muted: { color: colors.foregroundMuted, ...text.caption },
  rows: { width: 340, maxWidth: "100%" },
  bottom: { flexDirection: "row", flexWrap: "wrap", gap: spacing[3], paddingTop: 240 },
}));
