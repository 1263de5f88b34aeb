import { Suspense, useEffect, useState } from "react";
import { Keyboard } from "react-native";
import { isWeb } from "@/device/platform";
import { lazySheet } from "../sheets/lazy-sheet";
import { useIsCompactFormFactor } from "../use-compact-form-factor";
import type { ComboboxOption } from "./combobox-options";
import { ComboboxPopover } from "./combobox-popover";
import type { ComboboxProps } from "./combobox-props";

const { Sheet: ComboboxSheet, useAhead } = lazySheet(() => import("./combobox-sheet"));

/** On a page the picker takes the focus, and the keyboard goes by itself. */
function useDismissKeyboardOnOpen(open: boolean): void {
  useEffect(() => {
    if (open && !isWeb) Keyboard.dismiss();
  }, [open]);
}

/** A searchable picker of one option: beside the caller's own trigger in wide windows, a sheet in compact ones. */
export function Combobox<Option extends ComboboxOption>(props: ComboboxProps<Option>) {
  const { open = false } = props;
  const isCompact = useIsCompactFormFactor();
  useAhead(isCompact);
  useDismissKeyboardOnOpen(open);
  const [wasOpen, setWasOpen] = useState(open);
  if (open && !wasOpen) setWasOpen(true);

  if (!isCompact) return open && <ComboboxPopover {...props} />;
  return (
    wasOpen && (
      <Suspense>
        <ComboboxSheet {...props} />
      </Suspense>
    )
  );
}
