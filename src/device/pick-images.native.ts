import { File, Paths } from "expo-file-system";
import {
  getMediaLibraryPermissionsAsync,
  getPendingResultAsync,
  launchImageLibraryAsync,
  requestMediaLibraryPermissionsAsync,
  UIImagePickerPreferredAssetRepresentationMode,
} from "expo-image-picker";
import { newId } from "@/base/random";
import { normalizePickedImageAssets } from "./image-asset";
import type { PickedImage } from "./picked-files";

/** Has the person choose images of their library. Empty when they think better of it, null when the app may not look. */
export async function pickLibraryImages(): Promise<PickedImage[] | null> {
  const known = await getMediaLibraryPermissionsAsync();
  const { granted } = known.granted ? known : await requestMediaLibraryPermissionsAsync();
  if (!granted) return null;
  // The system may have ended the app while its library was open.
  const pending = await getPendingResultAsync();
  const result =
    pending && "assets" in pending && pending.assets
      ? pending
      : await launchImageLibraryAsync({
          mediaTypes: "images",
          allowsMultipleSelection: true,
          quality: 0.8,
          // Else newer phones hand out photos in a form that few others read.
          preferredAssetRepresentationMode: UIImagePickerPreferredAssetRepresentationMode.Compatible,
        });
  return normalizePickedImageAssets(result.assets ?? [], drawPng);
}

async function drawPng(uri: string): Promise<string> {
  // Large, and seldom needed.
  const { ImageFormat, Skia } = await import("@shopify/react-native-skia");
  const data = await Skia.Data.fromURI(uri);
  const image = Skia.Image.MakeImageFromEncoded(data);
  data.dispose();
  if (!image) throw new Error("The image could not be read.");
  const file = new File(Paths.cache, `${newId()}.png`);
  await file.write(image.encodeToBytes(ImageFormat.PNG, 100));
  image.dispose();
  return file.uri;
}
