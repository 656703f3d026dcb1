import type { DesignNode } from "@shared/design/types";
import { type ReactNode, useMemo } from "react";
import { reactStyle } from "../../model/react-style";
import { groupMasks, maskStyle } from "../../model/vector/masks";
import { useDesignAssetSrc } from "../../use-design-asset-src";

interface MaskedChildrenProps {
  readonly layers?: readonly DesignNode[];
  /** Renders a layer. The element must have the layer's id as its key. */
  readonly render: (layer: DesignNode) => ReactNode;
}

/** Renders a frame's children. Each mask is followed by a wrapper around the layers that it clips. */
export function MaskedChildren({ layers = [], render }: MaskedChildrenProps) {
  if (!layers.some(({ mask }) => mask)) return layers.map(render);
  return groupMasks(layers).flatMap(({ layer, members }) => [
    render(layer),
    members && (
      <MaskGroup key={`${layer.id}/members`} mask={layer}>
        {members.map(render)}
      </MaskGroup>
    ),
  ]);
}

function MaskGroup({ mask, children }: { readonly mask: DesignNode; readonly children: ReactNode }) {
  const source = useDesignAssetSrc(mask.src) ?? "";
  const style = useMemo(() => maskStyle(mask, source), [mask, source]);
  if (!style) return children;
  return (
    <div data-mask-group={mask.id} style={reactStyle(style)}>
      {children}
    </div>
  );
}
