import type { DesignShader } from "@shared/design/types";
import { SHADER_INDEX_PROPERTY } from "../../model/paint/shaders";
import { paintShader, SHADER_FILL_STYLE, type ShaderPainter } from "./paint-shader";
import { SHADER_SOURCES } from "./shader-sources";

const PAGE_SETTINGS = { sources: SHADER_SOURCES, property: SHADER_INDEX_PROPERTY, canvasStyle: SHADER_FILL_STYLE };

/**
 * Returns the script element that animates the shaders collected by `shadersToFallback`. Insert it after the page's
 * layers.
 */
export function shaderPaintScript(shaders: readonly DesignShader[]): string {
  if (shaders.length === 0) return "";
  const scriptJson = (value: unknown) => JSON.stringify(value).replaceAll("<", "\\u003c");
  const script = `(${paintPage})(${paintShader}, ${scriptJson(shaders)}, ${scriptJson(PAGE_SETTINGS)});`;
  return `<script>${script.replace(/<\/(script)/gi, "<\\/$1")}</script>`;
}

/**
 * Animates the shaders of an exported page. The page contains this function's source text, so it must not refer to
 * anything outside itself.
 */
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
    // If a page has too many contexts, the browser removes the oldest ones. Their elements then keep the still
    // gradient.
    canvas.addEventListener("webglcontextlost", () => {
      painter.destroy();
      canvas.remove();
    });
  }
  Object.assign(window, {
    /** Stops all shaders at a time in seconds since their start. The shell uses this to record videos. */
    __orvaneShowTime(seconds: number) {
      for (const { painter, speed } of played) {
        painter.play(false);
        painter.reset(seconds * speed);
      }
    },
  });
}
