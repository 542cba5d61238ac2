import { OPTIONAL_SECTIONS, SECTIONS } from '../../src/core/save/sectionTable';
import { chooseDamages, type Damage, packIntoLoads } from './damages';
import { listPlaces } from './places';
import type { Verdict } from './playDamaged';
import { TrialRunner } from './TrialRunner';

export interface DamageOptions {
  sections: readonly string[];
  seed: number;
  /** How many kinds of damage each place gets. */
  rounds: number;
}

/** Damages that were loaded together. Those of a failure are as few as still show it. */
export interface Finding extends Verdict {
  readonly damages: readonly Damage[];
}

export function listSectionKeys(): string[] {
  return ['setup', ...[...SECTIONS, ...OPTIONAL_SECTIONS].map(({ key }) => key)];
}

function halve(damages: readonly Damage[]): Damage[][] {
  const middle = Math.ceil(damages.length / 2);
  return [damages.slice(0, middle), damages.slice(middle)];
}

/** Damages every place of the saves that it is given, each in the first save that has it. */
export class DamageRun {
  readonly runner = new TrialRunner();
  /** The section of each place that has been damaged, by the place's pattern. */
  readonly places = new Map<string, string>();

  constructor(private readonly options: DamageOptions) {}

  /** The damages of the places that no earlier save had, shared out among loads. */
  planLoads(json: string): Damage[][] {
    const { sections, seed, rounds } = this.options;
    const record = JSON.parse(json);
    const places = listPlaces(record, sections).filter(({ pattern }) => !this.places.has(pattern));
    for (const { pattern, section } of places) this.places.set(pattern, section);
    return packIntoLoads(places.flatMap(place => chooseDamages(record, place, seed, rounds)));
  }

  /** A refusal says nothing of the other damages in the load, so they are played without the refused ones. */
  async judge(json: string, damages: readonly Damage[]): Promise<Finding[]> {
    const verdict = await this.runner.run({ json, damages });
    if (verdict.outcome !== 'refused') return this.narrow(json, { ...verdict, damages });
    const refusals = (await this.narrow(json, { ...verdict, damages }, true)).filter(
      ({ outcome }) => outcome !== 'played',
    );
    const rest = damages.filter(damage => !refusals.some(refusal => refusal.damages.includes(damage)));
    return rest.length > 0 ? [...refusals, ...(await this.judge(json, rest))] : refusals;
  }

  private async narrow(json: string, finding: Finding, isLoadOnly = false): Promise<Finding[]> {
    if (finding.outcome === 'played' || finding.damages.length <= 1) return [finding];
    const findings: Finding[] = [];
    for (const damages of halve(finding.damages)) {
      const verdict = await this.runner.run({ json, damages, isLoadOnly });
      findings.push(...(await this.narrow(json, { ...verdict, damages }, isLoadOnly)));
    }
    // Otherwise it takes damages from both halves.
    return findings.some(({ outcome }) => outcome !== 'played') ? findings : [finding];
  }
}
