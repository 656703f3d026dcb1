import { fadedInStyle } from "@shared/design/animations";
import type { DesignNode, DesignStyle } from "@shared/design/types";
import { withScreenVariables } from "@shared/design/viewport-units";
import { type RefCallback, useCallback, useContext } from "react";
import { DesignSessionContext } from "../../session-context";
import { withAssetVariables } from "../asset-variables";

const ROOT_PLACEMENT: DesignStyle = { position: "absolute", inset: "0", width: "100%", height: "100%" };

/**
 * Returns a ref that applies a layer's CSS to its element. React's `style` prop updates single properties, which gives
 * wrong results when shorthands and longhands overlap. This hook writes all declarations again, in their order.
 */
export function useLayerStyle(node: DesignNode, isRoot = false): RefCallback<ElementCSSInlineStyle> {
  const session = useContext(DesignSessionContext);
  const { style, hidden, mask, shader } = node;
  return useCallback(
    (element) => {
      if (!element) return;
      const layers: (DesignStyle | false | undefined)[] = [
        style,
        fadedInStyle(style),
        shader && { isolation: "isolate", position: style.position ?? "relative" },
        mask && style.position === "absolute" && { opacity: "0" },
        isRoot && ROOT_PLACEMENT,
        hidden && { display: "none" },
      ];
      element.style.cssText = "";
      for (const [property, value] of layers.flatMap((layer) => Object.entries(layer || {}))) {
        element.style.setProperty(property, withScreenVariables(withAssetVariables(value, session)));
      }
    },
    [session, style, hidden, mask, shader, isRoot],
  );
}
