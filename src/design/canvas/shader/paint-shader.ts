import type { DesignShader } from "@shared/design/types";
import type { ShaderSources } from "./shader-sources";

export interface ShaderPainter {
  update(shader: DesignShader): void;
  play(isOn: boolean): void;
  /** Sets the shader's time in seconds. By default, it restarts from 0. */
  reset(time?: number): void;
  time(): number;
  draw(): void;
  /** Releases the WebGL context. The canvas cannot be painted again. */
  destroy(): void;
}

/**
 * Renders a shader with WebGL. Returns null if WebGL is not available or the program does not compile. Exported pages
 * contain this function's source text, so it must not refer to anything outside itself.
 */
export function paintShader(
  canvas: HTMLCanvasElement,
  initial: DesignShader,
  sources: ShaderSources,
): ShaderPainter | null {
  const MAX_SIDE = 2048;
  const MAX_PIXEL_RATIO = 2;
  const MAX_STEP_MS = 100;

  const gl = canvas.getContext("webgl", { antialias: false, premultipliedAlpha: false, powerPreference: "low-power" });
  const program = gl?.createProgram();
  if (!gl || !program) return null;
  const releaseContext = () => gl.isContextLost() || gl.getExtension("WEBGL_lose_context")?.loseContext();

  for (const type of [gl.VERTEX_SHADER, gl.FRAGMENT_SHADER]) {
    const stage = gl.createShader(type);
    if (!stage) continue;
    gl.shaderSource(stage, type === gl.VERTEX_SHADER ? sources.vertex : sources.fragment);
    gl.compileShader(stage);
    gl.attachShader(program, stage);
  }
  gl.linkProgram(program);
  if (!gl.getProgramParameter(program, gl.LINK_STATUS)) {
    releaseContext();
    return null;
  }
  // biome-ignore lint/correctness/useHookAtTopLevel: this is a WebGL method, not a hook
  gl.useProgram(program);

  // Draw a single triangle that covers the whole view.
  gl.bindBuffer(gl.ARRAY_BUFFER, gl.createBuffer());
  gl.bufferData(gl.ARRAY_BUFFER, new Float32Array([-1, -1, 3, -1, -1, 3]), gl.STATIC_DRAW);
  const position = gl.getAttribLocation(program, "a_position");
  gl.enableVertexAttribArray(position);
  gl.vertexAttribPointer(position, 2, gl.FLOAT, false, 0, 0);

  const locations: Record<string, WebGLUniformLocation | null> = {};
  const uniform = (name: string) => (locations[name] ??= gl.getUniformLocation(program, name));

  let shader = initial;
  let time = 0;
  let lastFrameAt = 0;
  let pendingFrame: number | undefined;

  const draw = () => {
    const box = canvas.getBoundingClientRect();
    const ratio = Math.min(window.devicePixelRatio || 1, MAX_PIXEL_RATIO);
    for (const side of ["width", "height"] as const) {
      const pixels = Math.min(MAX_SIDE, Math.max(1, Math.round(box[side] * ratio)));
      if (canvas[side] !== pixels) canvas[side] = pixels;
    }
    gl.viewport(0, 0, canvas.width, canvas.height);
    gl.uniform2f(uniform("u_res"), canvas.width, canvas.height);
    gl.uniform1f(uniform("u_time"), time);
    gl.uniform1f(uniform("u_preset"), Math.max(0, sources.presets.indexOf(shader.preset)));
    gl.uniform1f(uniform("u_count"), Math.min(4, Math.max(2, shader.colors.length)));
    gl.uniform1f(uniform("u_scale"), shader.scale);
    gl.uniform1f(uniform("u_intensity"), shader.intensity);
    for (const index of [0, 1, 2, 3]) {
      const hex = shader.colors[index % shader.colors.length] ?? "#000000";
      const channels = [1, 3, 5].map((start) => (Number.parseInt(hex.slice(start, start + 2), 16) || 0) / 255);
      gl.uniform3fv(uniform(`u_c${index}`), channels);
    }
    gl.drawArrays(gl.TRIANGLES, 0, 3);
  };

  const onFrame = (now: number) => {
    time += (Math.min(MAX_STEP_MS, Math.max(0, now - lastFrameAt)) / 1000) * shader.speed;
    lastFrameAt = now;
    draw();
    pendingFrame = requestAnimationFrame(onFrame);
  };

  const play = (isOn: boolean) => {
    if (isOn === (pendingFrame !== undefined)) return;
    if (pendingFrame !== undefined) cancelAnimationFrame(pendingFrame);
    lastFrameAt = performance.now();
    pendingFrame = isOn ? requestAnimationFrame(onFrame) : undefined;
  };

  return {
    draw,
    play,
    time: () => time,
    update(next) {
      shader = next;
      if (pendingFrame === undefined) draw();
    },
    reset(to = 0) {
      time = to;
      if (pendingFrame === undefined) draw();
    },
    destroy() {
      play(false);
      releaseContext();
    },
  };
}

/**
 * The style of a shader's canvas, which is above the frame's background and below its layers. The frame must be
 * positioned and isolated.
 */
export const SHADER_FILL_STYLE = {
  position: "absolute",
  inset: "0",
  width: "100%",
  height: "100%",
  zIndex: "-1",
  pointerEvents: "none",
  borderRadius: "inherit",
} as const;
