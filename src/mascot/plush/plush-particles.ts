import type { Box } from "./body-geometry";
import { type Brush, combinePaths, ellipse, rectangle, star, svgPath } from "./brush";

export type FloatingShape = "heart" | "note" | "sparkle";

interface Particle {
  readonly shape: FloatingShape | "confetti";
  readonly color: string;
  /** The change of the vertical speed in each step; negative for particles that rise. */
  readonly gravity: number;
  /** The position in units. `speedX` and `speedY` are in units per step. */
  readonly x: number;
  readonly y: number;
  readonly speedX: number;
  readonly speedY: number;
  /** The rotation in radians, and its change per step. */
  readonly angle: number;
  readonly spin: number;
  /** The remaining life, which decreases from 1 to 0. */
  readonly life: number;
}

export interface Particles {
  isEmpty(): boolean;
  burst(body: Box, count: number): void;
  emitFloatingShape(body: Box, shape: FloatingShape): void;
  /** Moves the particles according to the time since the last step. */
  moveParticles(now: number): void;
  drawParticles(brush: Brush): void;
}

const CONFETTI_COLORS = ["#F2C14E", "#E5634E", "#377FE6", "#01A492", "#8057C8", "#D84F8B"];
const FLOATING_COLORS = { heart: "#F06C8F", note: "#7C6CF0", sparkle: "#F2C14E" } as const;
const STEP_MS = 1000 / 60;
const MAX_STEPS = 6; // Limits the step after a pause, so that particles continue where they were.
const FADING = 0.012;

const SHAPES: Readonly<Record<Particle["shape"], () => Path2D>> = {
  confetti: () => rectangle(-4, -2.2, 8, 4.4),
  heart: () => svgPath`M0 3.5C-7.5 -2 -4.5 -8.5 0 -4.2C4.5 -8.5 7.5 -2 0 3.5Z`,
  sparkle: () => star(0, 0, 4, 6.5, 1.8),
  note: () =>
    combinePaths(ellipse(-1.5, 3, 3.3, 2.5, -0.4), rectangle(1.2, -7.5, 1.7, 10.5), rectangle(1.2, -7.5, 5.5, 1.9)),
};

export function createParticles(): Particles {
  let particles: readonly Particle[] = [];
  let steppedAt = 0;

  return {
    isEmpty: () => particles.length === 0,
    burst(body, count) {
      const added = Array.from({ length: count }, (_, index): Particle => {
        const direction = -Math.PI / 2 + (Math.random() - 0.5) * 2.2;
        const speed = 2.2 + Math.random() * 3.4;
        return {
          shape: "confetti",
          color: CONFETTI_COLORS[index % CONFETTI_COLORS.length] ?? "",
          gravity: 0.12,
          x: body.centreX,
          y: body.y0 + 10,
          speedX: Math.cos(direction) * speed,
          speedY: Math.sin(direction) * speed,
          angle: Math.random() * 2 * Math.PI,
          spin: (Math.random() - 0.5) * 0.4,
          life: 1,
        };
      });
      particles = [...particles, ...added];
    },
    emitFloatingShape(body, shape) {
      const added: Particle = {
        shape,
        color: FLOATING_COLORS[shape],
        gravity: -0.006,
        x: body.centreX + (Math.random() - 0.5) * 0.9 * body.width,
        y: body.y0 + Math.random() * 0.3 * body.height,
        speedX: (Math.random() - 0.5) * 0.7,
        speedY: -1.1 - Math.random() * 0.8,
        angle: (Math.random() - 0.5) * 0.5,
        spin: (Math.random() - 0.5) * 0.05,
        life: 1,
      };
      particles = [...particles, added];
    },
    moveParticles(now) {
      const steps = Math.min((now - steppedAt) / STEP_MS, MAX_STEPS);
      steppedAt = now;
      particles = particles.map((particle) => moveParticle(particle, steps)).filter(({ life }) => life > 0);
    },
    drawParticles(brush) {
      for (const { shape, color, x, y, angle, life } of particles) {
        brush.drawAt({ x, y, turn: angle, opacity: Math.min(1.5 * life, 1) }, () => brush.fill(color, SHAPES[shape]()));
      }
    },
  };
}

function moveParticle(particle: Particle, steps: number): Particle {
  const speedY = particle.speedY + particle.gravity * steps;
  const speedX = particle.speedX * 0.99 ** steps;
  return {
    ...particle,
    speedX,
    speedY,
    x: particle.x + speedX * steps,
    y: particle.y + speedY * steps,
    angle: particle.angle + particle.spin * steps,
    life: particle.life - FADING * steps,
  };
}
