import { NODE_TAGS } from "@shared/design/artboard";
import type { DesignNode } from "@shared/design/types";
import { createElement, memo, type ReactNode } from "react";
import { ShaderCanvas } from "../shader/shader-canvas";
import { EditableText } from "../text-editing/inline-text-editor";
import { ImageLayer } from "./image-layer";
import { MaskedChildren } from "./masked-children";
import { useLayerStyle } from "./use-layer-style";
import { VectorLayer } from "./vector-layer";

interface CanvasNodeProps {
  node: DesignNode;
  isRoot?: boolean;
}

/**
 * Renders a layer and its children. The component is memoised by its node, so a commit renders only the path to the
 * changed layer. Do not pass selection, hover or zoom as props.
 */
export const CanvasNode = memo(function Layer({ node, isRoot }: CanvasNodeProps): ReactNode {
  switch (node.type) {
    case "frame":
      return (
        <LayerElement node={node} isRoot={isRoot}>
          {node.shader && <ShaderCanvas shader={node.shader} />}
          <MaskedChildren layers={node.children} render={(child) => <CanvasNode key={child.id} node={child} />} />
        </LayerElement>
      );
    case "text":
      return (
        <LayerElement node={node}>
          <EditableText node={node} />
        </LayerElement>
      );
    case "image":
      return <ImageLayer node={node} />;
    case "vector":
      return <VectorLayer node={node} />;
  }
});

function LayerElement({ node, isRoot, children }: CanvasNodeProps & { children: ReactNode }) {
  const ref = useLayerStyle(node, isRoot);
  const tag = NODE_TAGS.find((known) => known === node.tag) ?? "div";
  const buttonProps = tag === "button" && { type: "button", tabIndex: -1 };
  return createElement(tag, { ref, "data-node": node.id, "data-mode": node.mode, ...buttonProps }, children);
}
