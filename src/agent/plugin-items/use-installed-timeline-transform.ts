import { useMemo } from "react";
import { useInstalledPlugins } from "@/plugins/registry/use-installed-plugins";
import { useStableValue } from "@/ui/use-stable-value";
import type { TimelineTransform } from "../stream/presentation/plugin-timeline-items";
import { transformTimelineItem } from "./transform-timeline-item";

/**
 * What the host's plugins make of a conversation; nothing where none has a say. It is the same function until another
 * plugin of this host has: a new one has every open conversation worked out anew.
 */
export function useInstalledTimelineTransform(serverId: string): TimelineTransform | undefined {
  const plugins = useStableValue(
    useInstalledPlugins()
      .filter((plugin) => plugin.serverId === serverId && plugin.timelineTransformers.length > 0)
      .map(({ id, timelineTransformers }) => ({ id, timelineTransformers })),
  );
  return useMemo(() => {
    if (plugins.length === 0) return undefined;
    const transformers = plugins.flatMap(({ timelineTransformers }) => timelineTransformers);
    const transform: TimelineTransform = (offered) => transformTimelineItem({ ...offered, plugins });
    return Object.assign(transform, { itemTypes: new Set(transformers.map(({ query }) => query.itemType)) });
  }, [plugins]);
}
