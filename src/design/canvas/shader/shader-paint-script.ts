import type { DesignShader } from "@shared/design/types";
import { SHADER_INDEX_PROPERTY } from "../../model/paint/shaders";
import { paintShader, SHADER_FILL_STYLE, type ShaderPainter } from "./paint-shader";
import { SHADER_SOURCES } from "./shader-sources";

const PAGE_SETTINGS = { sources: SHADER_SOURCES, property: SHADER_INDEX_PROPERTY, canvasStyle: SHADER_FILL_STYLE };

/** The script element that animates the shaders collected by `shadersToFallback`. Put it after the page's layers. */
export function shaderPaintScript(shaders: readonly DesignShader[]): string {
  if (shaders.length === 0) return "";
  const json = (value: unknown) => JSON.stringify(value).replaceAll("<", "\\u003c");
  const script = `(${paintPage})(${paintShader}, ${json(shaders)}, ${json(PAGE_SETTINGS)});`;
  return `<script>${script.replace(/<\/(script)/gi, "<\\/$1")}</script>`;
}

/** Runs in the exported page from its source text, so it must not refer to anything outside itself. */
function paintPage(paint: typeof paintShader, shaders: readonly DesignShader[], settings: typeof PAGE_SETTINGS): void {
  const played: { readonly painter: ShaderPainter; readonly speed: number }[] = [];
  for (const element of document.querySelectorAll<HTMLElement>(`[style*="${settings.property}"]`)) {
    const shader = shaders[Number.parseInt(element.style.getPropertyValue(settings.property), 10)];
    if (!shader) continue;
    if (getComputedStyle(element).position === "static") element.style.position = "relative";
    element.style.isolation = "isolate";
    const canvas = document.createElement("canvas");
    canvas.ariaHidden = "true";
    Object.assign(canvas.style, settings.canvasStyle);
    element.prepend(canvas);
    const painter = paint(canvas, shader, settings.sources);
    if (!painter) continue;
    played.push({ painter, speed: shader.speed });
    painter.play(true);
    // Beyond its limit the browser takes the oldest contexts away; their elements keep the still gradient.
    canvas.addEventListener("webglcontextlost", () => {
      painter.destroy();
      canvas.remove();
    });
  }
  Object.assign(window, {
    /** Stops the shaders at a time since their start. A video is recorded with it. */
    __orvaneShowTime(seconds: number) {
      for (const { painter, speed } of played) {
        painter.play(false);
        painter.reset(seconds * speed);
      }
    },
  });
}
