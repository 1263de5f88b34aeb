import { Suspense, useEffect } from "react";
import { useTranslation } from "react-i18next";
import { Keyboard } from "react-native";
import { isWeb } from "@/device/platform";
import { lazySheet } from "../sheets/lazy-sheet";
import { useIsCompactFormFactor } from "../use-compact-form-factor";
import { useEver } from "../use-ever";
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
  const { t } = useTranslation();
  const {
    open = false,
    searchable = true,
    placeholder = t("common.placeholders.search"),
    searchPlaceholder = placeholder,
    emptyText = t("common.empty.noOptionsMatchSearch"),
    title = t("common.actions.select"),
  } = props;
  const body = { ...props, searchable, searchPlaceholder, emptyText, title };
  const isCompact = useIsCompactFormFactor();
  useAhead(isCompact);
  useDismissKeyboardOnOpen(open);
  const wasOpen = useEver(open);

  if (!isCompact) return open && <ComboboxPopover {...body} />;
  return (
    wasOpen && (
      <Suspense>
        <ComboboxSheet {...body} />
      </Suspense>
    )
  );
}
