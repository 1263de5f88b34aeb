/*
 * Shows the host picker in three set-ups, over a mix of hosts from the runtime store and made-up
 * ones. The page boots the store on mount, reads its hosts through a hook and appends the made-up
 * profiles. Each Picker then keeps its own open state and choice, so the three do not affect one
 * another.
 */
import { QueryClientProvider } from "@tanstack/react-query";
import { useEffect, useRef, useState, type ComponentProps } from "react";
import { useTranslation } from "react-i18next";
import { View, type HostInstance } from "react-native";
import { queryClient } from "@/base/query-client";
import { HostPicker } from "@/chrome/host-picker";
import { ALL_HOSTS_OPTION_ID, getHostPickerLabel } from "@/chrome/host-picker-options";
import type { HostProfile } from "@/host-runtime/hosts/host-profile";
import { getHostRuntimeStore } from "@/host-runtime/store/get-host-runtime-store";
import { useHosts } from "@/host-runtime/use-hosts";
import { Button } from "@/ui/controls/button";
import { Exhibit, Row } from "./_layout";

const labels = ["Studio", "Laptop", "Build machine in the cellar, behind the boxes"];
/**
 * The cast hides that only serverId and label are there; any other field of the profile is
 * undefined at run time.
 */
const madeUp = (label: string, index: number) => ({ serverId: `made-up-${index}`, label }) as HostProfile;
const madeUpHosts = labels.map(madeUp);
/**
 * These reuse the ids made-up-0 to made-up-2 of the shorter list, so the two lists must not be put
 * into one picker.
 */
const manyHosts = Array.from({ length: 11 }, (_, index) => madeUp(`Machine ${index + 1}`, index));

/** The daemon that serves this page is a real host, the others are never reached. */
export default function HostsPage() {
  // An effect may return only a cleanup function or nothing, so void drops whatever boot returns.
  useEffect(() => void getHostRuntimeStore().boot(), []);
  const hosts = [...useHosts(), ...madeUpHosts];
  return (
    <QueryClientProvider client={queryClient}>
      <Exhibit title="Host pickers">
        <Row>
          <Picker name="Filter" hosts={hosts} includeAllHost desktopMinWidth={240} />
          <Picker
            name="Menu"
            hosts={hosts}
            showActiveConnection
            onOpenHostSettings={() => {}}
            includeAddHost
            includeEnableBuiltInDaemon
            desktopMinWidth={320}
          />
          <Picker name="Many" hosts={manyHosts} searchable />
        </Row>
      </Exhibit>
    </QueryClientProvider>
  );
}

/**
 * Leaves out what Picker supplies itself, so a caller cannot take over its state or its anchor.
 */
type PickerProps = Omit<
  ComponentProps<typeof HostPicker>,
  "value" | "onSelect" | "open" | "onOpenChange" | "anchorRef" | "children"
>;

function Picker({ name, ...picker }: PickerProps & { name: string }) {
  const { t } = useTranslation();
  const anchor = useRef<HostInstance>(null);
  const [open, setOpen] = useState(false);
  // Read on the first render only; a later change of includeAllHost would not reset the choice.
  const [value, setValue] = useState(picker.includeAllHost ? ALL_HOSTS_OPTION_ID : "");
  return (
    <HostPicker {...picker} value={value} onSelect={setValue} open={open} onOpenChange={setOpen} anchorRef={anchor}>
      <View ref={anchor}>
        <Button variant="outline" size="sm" accessibilityLabel={name} onPress={() => setOpen(true)}>
          {getHostPickerLabel(picker.hosts, value, picker, t)}
        </Button>
      </View>
    </HostPicker>
  );
}
