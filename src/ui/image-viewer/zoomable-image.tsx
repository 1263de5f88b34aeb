/*
 * Shows an image that can be zoomed as soon as its proportions are known. The hook takes the size
 * from the caller or measures the image; until it has one, the same image is shown in a plain
 * frame without gestures. A size of zero or less is not accepted, and the plain frame then stays.
 */
import { useEffect, useState } from "react";
import { Image, View } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { useStableEvent } from "../use-stable-event";
import type { Size } from "./viewport-geometry";
import { ZoomableViewport, type ZoomableViewportProps } from "./zoomable-viewport";

interface Props extends Omit<ZoomableViewportProps, "contentSize" | "children"> {
  uri: string;
  accessibilityLabel: string;
  /** Only the proportions count. Without it the image is measured first, and can't be zoomed until then. */
  contentSize?: Size | undefined;
  onError?: () => void;
}

/**
 * The default of 1 keeps an image from getting smaller than its fit, where the viewport alone
 * would allow 0.25.
 */
export function ZoomableImage({ uri, contentSize, onError, minScale = 1, ...viewport }: Props) {
  const size = useImageSize(uri, contentSize, onError);
  const image = <Image source={{ uri }} resizeMode="contain" onError={onError} style={StyleSheet.absoluteFillObject} />;
  if (size)
    return (
      <ZoomableViewport {...viewport} minScale={minScale} contentSize={size}>
        {image}
      </ZoomableViewport>
    );
  return (
    <View role="img" aria-label={viewport.accessibilityLabel} style={[styles.plain, viewport.style]}>
      {image}
    </View>
  );
}

function useImageSize(uri: string, known: Size | undefined, onError: (() => void) | undefined): Size | undefined {
  // The address is kept with the size, so that after a change of `uri` the old image's proportions
  // are not used for the new one.
  const [measured, setMeasured] = useState<{ uri: string; size: Size }>();
  const fail = useStableEvent(() => onError?.());
  // The effect depends on this flag and not on the object, so a caller may pass a new but equal
  // size at every render.
  const isKnown = known !== undefined;
  useEffect(() => {
    if (isKnown) return;
    let isCurrent = true;
    Image.getSize(
      uri,
      (width, height) => {
        if (isCurrent && width > 0 && height > 0) setMeasured({ uri, size: { width, height } });
      },
      () => {
        if (isCurrent) fail();
      },
    );
    // An answer that comes after the address has changed or the image has gone is dropped,
    // failures included.
    return () => {
      isCurrent = false;
    };
  }, [uri, isKnown, fail]);
  return known ?? (measured?.uri === uri ? measured.size : undefined);
}

const styles = StyleSheet.create({ plain: { flex: 1, minHeight: 0 } });
