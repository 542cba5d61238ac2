/**
 * Files that may import each other in a circle; none needs another while it loads. A path that ends in a slash stands for
 * everything in that folder.
 */
const KNOWN_CIRCLES: readonly (readonly string[])[] = [
  // Binding the roster puts its offices and techniques in order, for which they read the roster.
  [
    'members/DiscipleRepository.ts',
    'members/MemberCategories.ts',
    'members/offices/',
    'members/roster/',
    'members/techniques/GongfaAssignment.ts',
  ],
  // Popups of one screen that lead on to each other and back.
  ['member_screens/journeys/'],
  ['member_screens/details/talents/'],
  ['training/screens/deployment/'],
];

/** Tarjan's algorithm. Only groups of files that all reach each other are returned. */
export function findCircles(graph: ReadonlyMap<string, readonly string[]>): string[][] {
  const order = new Map<string, number>();
  const lowest = new Map<string, number>();
  const open: string[] = [];
  const circles: string[][] = [];
  const visit = (file: string): number => {
    order.set(file, order.size);
    lowest.set(file, order.get(file)!);
    open.push(file);
    for (const target of graph.get(file) ?? []) {
      const reached = order.has(target)
        ? open.includes(target)
          ? order.get(target)!
          : Infinity
        : visit(target);
      lowest.set(file, Math.min(lowest.get(file)!, reached));
    }
    if (lowest.get(file) === order.get(file)) {
      const group = open.splice(open.indexOf(file));
      if (group.length > 1) circles.push(group.sort());
    }
    return lowest.get(file)!;
  };
  for (const file of graph.keys()) if (!order.has(file)) visit(file);
  return circles;
}

const covers = (path: string, file: string) => (path.endsWith('/') ? file.startsWith(path) : file === path);

/** Describes the circles that aren't known, and the known paths that no longer lie in one. */
export function findCircleFaults(
  graph: ReadonlyMap<string, readonly string[]>,
  known: readonly (readonly string[])[] = KNOWN_CIRCLES,
): string[] {
  const circles = findCircles(graph);
  const isKnown = (circle: readonly string[]) =>
    known.some(paths => circle.every(file => paths.some(path => covers(path, file))));
  const stale = known.flat().filter(path => !circles.flat().some(file => covers(path, file)));
  return [
    ...circles
      .filter(circle => !isKnown(circle))
      .map(circle => `${circle.join(', ')} import each other in a circle`),
    ...stale.map(path => `${path} is no longer part of an import circle: take it off the list`),
  ];
}
