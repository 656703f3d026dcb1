import type { DesignNode, DesignVectorPath } from "@shared/design/types";
import { useMemo } from "react";
import { fitVectorPaths } from "../../model/vector/fit-paths";
import { useLayerStyle } from "./use-layer-style";

export function VectorLayer({ node }: { node: DesignNode }) {
  const ref = useLayerStyle(node);
  const { viewBox, stretch, paths } = useMemo(() => fitVectorPaths(node), [node]);
  return (
    <svg
      ref={ref}
      data-node={node.id}
      role="img"
      aria-label={node.name}
      viewBox={viewBox}
      preserveAspectRatio={stretch ? "none" : undefined}
      overflow="visible"
    >
      {paths.map((path, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: paths have no identity and no state
        <VectorPath key={index} path={path} isStretched={stretch} />
      ))}
    </svg>
  );
}

function VectorPath({ path, isStretched }: { path: DesignVectorPath; isStretched: boolean }) {
  const { fill = "none", stroke, strokeWidth = 1, ...attributes } = path;
  return (
    <path
      {...attributes}
      // Use styles, because SVG attributes do not resolve `var()`.
      style={{ fill, stroke: stroke ?? "none" }}
      strokeWidth={stroke ? strokeWidth : undefined}
      vectorEffect={isStretched ? "non-scaling-stroke" : undefined}
    />
  );
}
