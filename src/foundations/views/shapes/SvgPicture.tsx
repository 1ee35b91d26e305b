/*
 * Draws an SVG image with the address that an outside store gives for it, and renders anew when
 * the store reports a change.
 */
import { type SVGProps, useSyncExternalStore } from "react";
import { drawnPicture, onPictureTried } from "../../services/pictureTrial";

/** A picture that may come from outside. */
export function SvgPicture({ href, ...place }: SVGProps<SVGImageElement> & { href: string }) {
  return <image {...place} href={useDrawnPicture(href)} />;
}

export function useDrawnPicture(dataUrl: string): string {
  const drawn = () => drawnPicture(dataUrl);
  // The third argument serves static rendering, where React throws without it.
  return useSyncExternalStore(onPictureTried, drawn, drawn);
}
