import { getRawMaterialByName, type RawMaterial } from '../items/RawMaterialTable';

/** One ingredient of a recipe. Ingredients keep their catalog order. */
export interface RecipeMaterial {
  readonly itemId: string;
  readonly count: number;
}

/** Looks up a material by the display name used in recipe tables. Throws on an unknown name. */
export function materialNamed(name: string, owner: string): RawMaterial {
  const material = getRawMaterialByName(name);
  if (!material) throw new Error(`[RecipeMaterial] ${owner}引用了不存在的材料：${name}`);
  return material;
}

/** Reads a list such as "宁神花2 清心草1 山参1". */
export function readRecipeMaterials(text: string, owner: string): readonly RecipeMaterial[] {
  const lines = text.split(' ').map(part => {
    const [, name = part, count = '0'] = /^(\D+)(\d+)$/.exec(part) ?? [];
    if (Number(count) < 1) throw new Error(`[RecipeMaterial] ${owner}的材料缺少数量：${part}`);
    return Object.freeze({ itemId: materialNamed(name, owner).id, count: Number(count) });
  });
  if (new Set(lines.map(line => line.itemId)).size !== lines.length) {
    throw new Error(`[RecipeMaterial] ${owner}重复使用同一材料：${text}`);
  }
  return Object.freeze(lines);
}
