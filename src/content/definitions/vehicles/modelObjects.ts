import { fieldsOf, textOf } from '#core/plainData.ts';

// One view of a model's objects, whether it is glTF JSON or a loaded scene graph.

/** What is read of a scene graph's nodes. */
interface SceneNode {
  readonly name: string;
  readonly children: readonly this[];
  readonly userData?: Readonly<Record<string, unknown>>;
  readonly isMesh?: boolean;
  readonly isSkinnedMesh?: boolean;
  readonly geometry?: { readonly attributes?: { readonly position?: { readonly count: number } } };
}

export interface ModelObject<Node = unknown> {
  /** Empty for an unnamed object. */
  readonly name: string;
  readonly node: Node;
  /** Whether it, or anything below it, draws something. */
  hasGeometry(): boolean;
}

const MAX_SEARCHED_OBJECTS = 2048;

const listOf = (value: unknown): unknown[] => (Array.isArray(value) ? value : []);

export const isSceneGraph = (asset: object): asset is SceneNode => 'children' in asset && !('nodes' in asset);

export const isSkinned = (asset: object): boolean =>
  isSceneGraph(asset)
    ? sceneObjects(asset).some(({ node }) => node.isSkinnedMesh)
    : listOf(fieldsOf(asset).skins).length > 0;

/** The objects of glTF JSON, in list order. */
export function describedObjects(description: unknown): ModelObject[] {
  const nodes = listOf(fieldsOf(description).nodes);
  const meshes = listOf(fieldsOf(description).meshes);
  const draws = (node: unknown): boolean =>
    listOf(fieldsOf(meshes[fieldsOf(node).mesh as number]).primitives).some((primitive) =>
      Number.isInteger(fieldsOf(fieldsOf(primitive).attributes).POSITION),
    );
  const childrenOf = (node: unknown) =>
    listOf(fieldsOf(node).children).map((index) => nodes[index as number]);
  return nodes.map((node) => ({
    name: textOf(fieldsOf(node).name),
    node,
    hasGeometry: () => findGeometry(node, draws, childrenOf),
  }));
}

/**
 * The objects of a scene graph, depth first, under the names that their file gives them. The glTF loader sanitises
 * `name` ("Wheel.001" becomes "Wheel001"), invents names for meshes, and keeps the original in `userData.name`.
 */
export function sceneObjects<Node extends SceneNode>(root: Node): ModelObject<Node>[] {
  const nodes = new Set<Node>();
  const visit = (node: Node): void => {
    if (nodes.has(node)) return;
    nodes.add(node);
    for (const child of node.children ?? []) visit(child);
  };
  visit(root);
  const isFromFile = [...nodes].some(({ userData }) => textOf(userData?.name));
  const draws = ({ isMesh, geometry }: Node) => !!isMesh && (geometry?.attributes?.position?.count ?? 0) > 0;
  return Array.from(nodes, (node) => ({
    name: textOf(isFromFile ? node.userData?.name : node.name),
    node,
    hasGeometry: () => findGeometry(node, draws, ({ children }) => children ?? []),
  }));
}

/** A depth-first search that gives up on cycles and on huge trees. */
function findGeometry<Node>(
  start: Node,
  draws: (node: Node) => boolean,
  childrenOf: (node: Node) => readonly Node[],
): boolean {
  const visited = new Set<Node>();
  const stack = [start];
  while (stack.length > 0) {
    const node = stack.pop() as Node;
    if (visited.has(node) || visited.add(node).size > MAX_SEARCHED_OBJECTS) return false;
    if (draws(node)) return true;
    for (const child of childrenOf(node).toReversed()) stack.push(child);
  }
  return false;
}
