import type { MessageTable } from "../en";

export const nudges = {
  "nudges.label.nice": "Bravo",
  "nudges.label.tip": "Astuce",
  "nudges.dismiss": "Ignorer",
  "nudges.gotIt": "Compris",
  "nudges.tips.plan": "Tapez / dans la zone de message : avec /plan, un bot expose ses étapes et attend votre accord.",
  "nudges.tips.mascot":
    "Touchez le visage d’un bot en haut d’une discussion pour voir ce qu’il fait et de quoi il s’occupe.",
  "nudges.tips.goals": "Confiez quelque chose à un bot dans Responsabilités, et il fait le point de lui-même.",
  "nudges.tips.quick":
    "Interrogez n’importe quel bot d’où que vous soyez : appuyez sur les touches du sélecteur rapide, puis tapez @nom et votre question.",
  "nudges.tips.today":
    "Aujourd’hui (dans les outils de la barre latérale) montre ce qui vous attend, qui travaille et ce qui vient ensuite.",
  "nudges.tips.branch":
    "Envie d’explorer une autre piste ? Utilisez « Branch from here » sur le message pour commencer un nouveau fil à partir de là.",
  "nudges.tips.quiet":
    "Définissez des heures calmes dans Paramètres pour que les bots continuent de travailler sans vous déranger la nuit.",
  "nudges.milestones.firstGoal": "Votre premier objectif permanent. Votre bot s’en occupe désormais.",
  "nudges.milestones.firstRoutine": "Votre première routine. Elle s’exécute désormais toute seule.",
  "nudges.milestones.tenThreads": "Déjà dix conversations. Vos bots apprennent à connaître votre façon de travailler.",
  "nudges.milestones.team": "Une équipe de trois. Essayez une discussion de groupe pour les faire travailler ensemble.",
} satisfies MessageTable;
