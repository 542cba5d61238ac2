/**
 * The first obstacle that stands in the subject's way, or null. `asked` has a key for every obstacle, so that a new one
 * can't be forgotten by anybody. The order of the keys is that of the questions, and a falsy value leaves one out.
 */
export function findObstacle<Obstacle extends string, Subject>(
  obstacles: Readonly<Record<Obstacle, (subject: Subject) => boolean>>,
  asked: Readonly<Record<Obstacle, unknown>>,
  subject: Subject,
): Obstacle | null {
  // Autonomous teams ask about a thousand cells at a time, and a list of the entries would take most of that time.
  let obstacle: Obstacle;
  for (obstacle in asked) if (asked[obstacle] && obstacles[obstacle](subject)) return obstacle;
  return null;
}
