import { shaderFallback } from "@shared/design/shader";
import type { DesignShader } from "@shared/design/types";
import { useEffect, useEffectEvent, useRef, useState } from "react";
import { requestContextSlot } from "./context-slots";
import { paintShader, SHADER_FILL_STYLE, type ShaderPainter } from "./paint-shader";
import { SHADER_SOURCES } from "./shader-sources";

/**
 * The shader fill of a frame. It uses a WebGL context only while it is in view; without one, it shows a still gradient.
 */
export function ShaderCanvas({ shader }: { readonly shader: DesignShader }) {
  const holder = useRef<HTMLSpanElement>(null);
  const painter = useRef<ShaderPainter>(null);
  /** The shader's time at which the animation continues when the fill is visible again. */
  const time = useRef(0);
  const [isInView, setInView] = useState(false);
  const createPainter = useEffectEvent((canvas: HTMLCanvasElement) => paintShader(canvas, shader, SHADER_SOURCES));

  useEffect(() => {
    const observer = new IntersectionObserver((entries) => setInView(entries.at(-1)?.isIntersecting ?? false));
    if (holder.current) observer.observe(holder.current);
    return () => observer.disconnect();
  }, []);

  useEffect(() => {
    if (!isInView) return undefined;
    // Create a new canvas each time the fill comes into view, because a canvas whose context was released cannot get
    // another one.
    const canvas = document.createElement("canvas");
    const listeners = new AbortController();
    const playIfVisible = () => painter.current?.play(!document.hidden);

    const releaseSlot = requestContextSlot(() => {
      Object.assign(canvas.style, SHADER_FILL_STYLE);
      painter.current = createPainter(canvas);
      if (painter.current) holder.current?.append(canvas);
      painter.current?.reset(time.current);
      playIfVisible();
    });
    function stop() {
      if (listeners.signal.aborted) return;
      listeners.abort();
      time.current = painter.current?.time() ?? time.current;
      painter.current?.destroy();
      painter.current = null;
      canvas.remove();
      releaseSlot();
    }
    canvas.addEventListener("webglcontextlost", stop, { signal: listeners.signal });
    document.addEventListener("visibilitychange", playIfVisible, { signal: listeners.signal });
    return stop;
  }, [isInView]);

  useEffect(() => painter.current?.update(shader), [shader]);

  return <span ref={holder} aria-hidden style={{ ...SHADER_FILL_STYLE, backgroundImage: shaderFallback(shader) }} />;
}
