/*
 * Draws the images of a text in three ways: on their own line, beside a text, and as markdown's
 * own images, which must first pass a check of their address. All three get what is known of an
 * image from one hook, turn it into a size with the functions for image sizes, and hand that size
 * to the same picture component. Sizes given in the text win over the image's own, and a
 * placeholder size holds until measuring is done.
 */
import { useEffect, useState, type ReactNode } from "react";
import { Image, Pressable, Text, View, type StyleProp, type ViewStyle } from "react-native";
import { StyleSheet } from "react-native-unistyles";
import { isHttpUrl } from "@/base/http-url";
import { inlineDynamicStyle } from "@/ui/controls/inline-dynamic-style";
import { followMarkdownLink, type OnMarkdownLinkPress } from "./follow-markdown-link";
import { resolveInlineImageSize, scaleToFlow, type ImageSize } from "./image-size";
import type { MarkdownImagePart } from "./split-htmlish-markdown";

type Measured = Pick<MarkdownImagePart, "src" | "width" | "height">;

interface Measurement {
  /**
   * The address that this result belongs to, so that a result can be told from one for an earlier
   * address.
   */
  src: string;
  natural: ImageSize | null;
  failed: boolean;
}

/** What is known of an image; one whose text gives both of its sides is not measured. */
function useNaturalImageDimensions({ src, width, height }: Measured) {
  const [measured, setMeasured] = useState<Measurement | null>(null);
  // For an image that fails while it is drawn. One with both sides given is not measured, so this
  // is the only way its failure becomes known.
  const fail = () => setMeasured({ src, natural: null, failed: true });
  const isSized = !!width && !!height;
  useEffect(() => {
    if (isSized) return;
    // An answer that comes after the address has changed, or after the component is gone, is
    // dropped.
    let isCurrent = true;
    const finish = (natural: ImageSize | null) => {
      if (isCurrent) setMeasured({ src, natural, failed: !natural });
    };
    Image.getSize(
      src,
      (naturalWidth, naturalHeight) => finish({ width: naturalWidth, height: naturalHeight }),
      () => finish(null),
    );
    return () => {
      isCurrent = false;
    };
  }, [src, isSized]);
  // The state outlives a change of address. Without this comparison, the new image would be drawn
  // with the old one's size or failure until its own measurement arrives.
  const { natural, failed } = measured?.src === src ? measured : { natural: null, failed: false };
  return { natural, failed, setFailed: fail };
}

interface LinkBoxProps {
  href: string | undefined;
  onLinkPress: OnMarkdownLinkPress | undefined;
  style?: StyleProp<ViewStyle>;
  children: ReactNode;
}

/** Around an image; without an address it is a mere box. */
export function MarkdownLinkBox({ href, onLinkPress, style, children }: LinkBoxProps) {
  if (!href) return <View style={style}>{children}</View>;
  return (
    <Pressable
      // A page presses no link without an address when Enter is pressed, and gets web addresses alone.
      {...(isHttpUrl(href) ? { accessibilityRole: "link", href } : { accessibilityRole: "button" })}
      onPress={(event) => {
        // On a page the browser would otherwise follow the address by itself, even where
        // onLinkPress returned false.
        event.preventDefault();
        followMarkdownLink(href, onLinkPress);
      }}
      style={style}
    >
      {children}
    </Pressable>
  );
}

interface PictureProps {
  src: string;
  alt: string;
  size: ImageSize;
  onError?: () => void;
}

/** Keeps its proportions where the screen is narrower than it. */
function Picture({ src, alt, size: { width, height }, onError }: PictureProps) {
  // Only the width and the proportion are set, so the height follows when maxWidth cuts the width:
  // 600 by 300 in a space 300 wide becomes 300 by 150.
  return (
    // The style runtime takes such a size away from an image itself.
    <View style={[styles.picture, inlineDynamicStyle({ width, aspectRatio: width / height })]}>
      <Image
        source={{ uri: src }}
        accessibilityLabel={alt || undefined}
        resizeMode="contain"
        onError={onError}
        style={StyleSheet.absoluteFillObject}
      />
    </View>
  );
}

interface PartProps {
  part: MarkdownImagePart;
  onLinkPress: OnMarkdownLinkPress | undefined;
}

export function MarkdownInlineImage({ part, onLinkPress }: PartProps) {
  const { natural } = useNaturalImageDimensions(part);
  // With only a width of 40 given, the box is 40 by 40 until the image is measured; if that yields
  // 200 by 100, it becomes 40 by 20.
  return (
    <MarkdownLinkBox href={part.href} onLinkPress={onLinkPress} style={styles.inline}>
      <Picture src={part.src} alt={part.alt} size={resolveInlineImageSize({ explicit: part, natural })} />
    </MarkdownLinkBox>
  );
}

/** An image beside a text. */
export function MarkdownFlowImage({ part, onLinkPress }: PartProps) {
  const { natural, failed, setFailed } = useNaturalImageDimensions(part);
  if (failed) return part.alt ? <Text style={styles.label}>{part.alt}</Text> : null;
  // An image of 100 by 50 is scaled by 0.36 to 36 by 18, while one that is 18 high or lower keeps
  // its scale.
  const size = scaleToFlow(resolveInlineImageSize({ explicit: part, natural }));
  return (
    <MarkdownLinkBox href={part.href} onLinkPress={onLinkPress}>
      <Picture src={part.src} alt={part.alt} size={size} onError={setFailed} />
    </MarkdownLinkBox>
  );
}

const ALLOWED_IMAGES = ["https://", "http://", "data:image/"];

interface ImageProps {
  src: string;
  alt: string;
  /** The beginnings of the addresses that may be loaded. */
  allowed: readonly string[] | undefined;
  style: StyleProp<ViewStyle>;
}

/** An image of markdown's own; its words take its place where it cannot be shown. */
export function MarkdownImage({ src, alt, allowed = ALLOWED_IMAGES, style }: ImageProps) {
  // Only the address is put in lower case, so the beginnings must be written that way. An empty
  // list allows nothing; the default list applies only when none is given.
  const isAllowed = allowed.some((beginning) => src.toLowerCase().startsWith(beginning));
  if (!isAllowed) return alt ? <Text style={styles.label}>{alt}</Text> : null;
  // The hook that measures is in a component of its own, so a refused address is not even asked
  // for its size.
  return <AllowedImage src={src} alt={alt} style={style} />;
}

function AllowedImage({ src, alt, style }: Omit<ImageProps, "allowed">) {
  // Markdown's own images give no sides, so they are always measured.
  const { natural, failed } = useNaturalImageDimensions({ src });
  if (failed) return alt ? <Text style={styles.label}>{alt}</Text> : null;
  return (
    <View style={[style, styles.own]}>
      <Picture src={src} alt={alt} size={resolveInlineImageSize({ explicit: {}, natural })} />
    </View>
  );
}

const styles = StyleSheet.create(({ borderRadius, colors, spacing }) => ({
  picture: { maxWidth: "100%" },
  inline: { alignItems: "flex-start", marginBottom: spacing[1] },
  own: { maxWidth: "100%", overflow: "hidden" },
  label: {
    fontSize: 10,
    lineHeight: 14,
    color: colors.foregroundMuted,
    backgroundColor: colors.surface2,
    borderRadius: borderRadius.sm,
    paddingHorizontal: spacing[1],
  },
}));
