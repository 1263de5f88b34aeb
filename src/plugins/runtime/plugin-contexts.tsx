/*
 * Hands a plugin's state source, host API and RPC function down to what is drawn for it, through
 * three React contexts. Null is the default and means that there is no provider above; the three
 * hooks then throw, so their callers never deal with null. The bridge carries all three values to
 * content drawn outside this tree.
 */
import { createContext, use, type ReactNode } from "react";
import type { RuvakApi } from "@/client/plugin-api/ruvak-api";
import type { InvokePluginRpc } from "@/protocol/plugin-rpc";
import type { PluginClientStateSource } from "./client-state-source";

const ClientStateContext = createContext<PluginClientStateSource | null>(null);
const RuvakApiContext = createContext<RuvakApi | null>(null);
const RpcContext = createContext<InvokePluginRpc | null>(null);

function orThrow<Value>(value: Value | null): Value {
  if (value === null) throw new Error("This works only in what the app draws for a plugin.");
  return value;
}

export function PluginClientStateProvider({
  source,
  children,
}: {
  source: PluginClientStateSource;
  children: ReactNode;
}) {
  return <ClientStateContext value={source}>{children}</ClientStateContext>;
}

export function RuvakApiProvider({ ruvak, children }: { ruvak: RuvakApi; children: ReactNode }) {
  return <RuvakApiContext value={ruvak}>{children}</RuvakApiContext>;
}

export function PluginRpcProvider({ invoke, children }: { invoke: InvokePluginRpc; children: ReactNode }) {
  return <RpcContext value={invoke}>{children}</RpcContext>;
}

export const usePluginClientStateSource = () => orThrow(use(ClientStateContext));
export const useRuvakApi = () => orThrow(use(RuvakApiContext));
export const usePluginRpcInvoke = () => orThrow(use(RpcContext));

/** For what is drawn elsewhere, as sheets are: puts it into the same plugin's contexts as the caller. */
export function usePluginRuntimeContextBridge(): (content: ReactNode) => ReactNode {
  // Read without orThrow, so the bridge itself works where a provider is missing. The null is
  // passed on, and only a hook within the content that needs the value throws.
  const source = use(ClientStateContext);
  const ruvak = use(RuvakApiContext);
  const invoke = use(RpcContext);
  return (content) => (
    <ClientStateContext value={source}>
      <RuvakApiContext value={ruvak}>
        <RpcContext value={invoke}>{content}</RpcContext>
      </RuvakApiContext>
    </ClientStateContext>
  );
}
