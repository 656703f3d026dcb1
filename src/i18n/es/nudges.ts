import type { MessageTable } from "../en";

export const nudges = {
  "nudges.label.nice": "¡Bien!",
  "nudges.label.tip": "Consejo",
  "nudges.dismiss": "Descartar",
  "nudges.gotIt": "Entendido",
  "nudges.tips.plan": "Escribe / en el cuadro de mensaje: con /plan, un bot expone sus pasos y espera tu visto bueno.",
  "nudges.tips.mascot":
    "Toca la cara de un bot en la parte superior de un chat para ver qué está haciendo y de qué se ocupa.",
  "nudges.tips.goals": "Encarga algo a un bot en Responsabilidades y él mismo te irá informando.",
  "nudges.tips.quick":
    "Pregunta a cualquier bot desde donde estés: pulsa las teclas del selector rápido y escribe @nombre y tu pregunta.",
  "nudges.tips.today":
    "Hoy (en las herramientas de la barra lateral) muestra qué te necesita, quién está trabajando y qué viene después.",
  "nudges.tips.branch":
    "¿Quieres llevar una respuesta por otro camino? Usa «Branch from here» en el mensaje para empezar un hilo nuevo desde ahí.",
  "nudges.tips.quiet":
    "Define horas de silencio en Ajustes para que los bots sigan trabajando sin avisos por la noche.",
  "nudges.milestones.firstGoal": "Tu primer objetivo permanente. Tu bot se ocupa de él desde ahora.",
  "nudges.milestones.firstRoutine": "Tu primera rutina. A partir de ahora se ejecuta sola.",
  "nudges.milestones.tenThreads": "Ya van diez conversaciones. Tus bots van conociendo tu forma de trabajar.",
  "nudges.milestones.team": "Un equipo de tres. Prueba un chat grupal para que trabajen juntos.",
} satisfies MessageTable;
