import type { DesignNode } from "@shared/design/types";
import { useDesignAssetSrc } from "../../use-design-asset-src";
import { useLayerStyle } from "./use-layer-style";

export function ImageLayer({ node }: { node: DesignNode }) {
  const ref = useLayerStyle(node);
  const src = useDesignAssetSrc(node.src);
  return <img ref={ref} data-node={node.id} src={src} alt={node.alt ?? ""} draggable={false} />;
}
