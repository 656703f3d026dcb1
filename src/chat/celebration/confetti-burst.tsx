import { useEffect, useEffectEvent, useRef } from "react";

const COLOURS = ["#e8407f", "#0ea5e9", "#10b981", "#f59e0b", "#8b5cf6", "#f43f5e"];
const PARTICLES = 160;
const LASTS_MS = 3200;
/** The fraction of the duration after which the confetti starts to fade. */
const FADES_AT = 0.6;
const GRAVITY = 0.22;
const DRAG = 0.99;

interface Particle {
  x: number;
  y: number;
  vx: number;
  vy: number;
  angle: number;
  readonly spin: number;
  readonly colour: string;
  readonly width: number;
  readonly height: number;
}

/** Plays one burst of confetti over its container, then calls `onDone`. */
export function ConfettiBurst({ onDone }: { readonly onDone: () => void }) {
  const canvas = useRef<HTMLCanvasElement>(null);
  const finish = useEffectEvent(onDone);
  useEffect(() => {
    const element = canvas.current;
    const context = element?.getContext("2d");
    if (!element || !context) {
      finish();
      return undefined;
    }
    const scale = devicePixelRatio || 1;
    const resizeCanvas = () => {
      element.width = element.clientWidth * scale;
      element.height = element.clientHeight * scale;
    };
    resizeCanvas();
    const particles = Array.from({ length: PARTICLES }, (_, index) =>
      createParticle(index, element.clientWidth, element.clientHeight),
    );
    const startedAt = performance.now();
    let frame = requestAnimationFrame(function draw(now) {
      const passed = (now - startedAt) / LASTS_MS;
      if (passed >= 1) {
        finish();
        return;
      }
      context.setTransform(scale, 0, 0, scale, 0, 0);
      context.clearRect(0, 0, element.clientWidth, element.clientHeight);
      context.globalAlpha = Math.min(1, (1 - passed) / (1 - FADES_AT));
      for (const particle of particles) {
        moveParticle(particle);
        drawParticle(context, particle);
      }
      frame = requestAnimationFrame(draw);
    });
    window.addEventListener("resize", resizeCanvas);
    return () => {
      cancelAnimationFrame(frame);
      window.removeEventListener("resize", resizeCanvas);
    };
  }, []);
  return <canvas ref={canvas} className="pointer-events-none absolute inset-0 z-10 size-full" />;
}

/** Particles start alternately at the left and the right, and fly towards the middle. */
function createParticle(index: number, width: number, height: number): Particle {
  const isLeft = index % 2 === 0;
  return {
    x: width * (isLeft ? 0.15 : 0.85),
    y: height * 0.75,
    vx: randomBetween(2, 7) * (isLeft ? 1 : -1),
    vy: -randomBetween(7, 14),
    angle: randomBetween(0, Math.PI),
    spin: randomBetween(-0.15, 0.15),
    colour: COLOURS[index % COLOURS.length] ?? "",
    width: randomBetween(6, 11),
    height: randomBetween(3, 7),
  };
}

function moveParticle(particle: Particle): void {
  particle.vy += GRAVITY;
  particle.vx *= DRAG;
  particle.x += particle.vx;
  particle.y += particle.vy;
  particle.angle += particle.spin;
}

function drawParticle(context: CanvasRenderingContext2D, { x, y, angle, colour, width, height }: Particle): void {
  context.save();
  context.translate(x, y);
  context.rotate(angle);
  context.scale(1, Math.abs(Math.cos(2 * angle)));
  context.fillStyle = colour;
  context.fillRect(-width / 2, -height / 2, width, height);
  context.restore();
}

function randomBetween(least: number, most: number): number {
  return least + Math.random() * (most - least);
}
