/*
 * Shows the sect's policies as a row of buttons, with the current one marked and its summary
 * below. A tap asks the repository to change the policy, and a refusal is explained at the button.
 */
import type { GameNode } from '../../../engine';
import { button, grow, palette, row, section, text } from '../../../ui';
import { SectPolicyRepository } from '../../SectPolicyRepository';
import { SECT_POLICY_DEFINITIONS, type SectPolicyDefinition } from '../../SectPolicyTable';
import { succeededOrTip } from '../offices/succeededOrTip';

/** A button rather than a tab, because every tap may be refused and must then say why. */
function policyButton(parent: GameNode, { id, name }: SectPolicyDefinition, isCurrent: boolean): void {
  // `node` is assigned by the time a tap runs the handler.
  const { node } = button(parent, name, () => succeededOrTip(SectPolicyRepository.setPolicy(id), node), {
    name: `Policy_${id}`,
    isChosen: isCurrent,
  });
}

export function policySection(parent: GameNode): void {
  const current = SectPolicyRepository.getCurrentDefinition();
  // At 0 the condition below gives false instead of a builder, so the line about waiting is left
  // out.
  const cooldown = SectPolicyRepository.getRemainingCooldownMonths();
  section(parent, '门风政策', { align: 'center', padding: 32, gap: 16 }, [
    slot =>
      row(
        slot,
        { gap: 16 },
        SECT_POLICY_DEFINITIONS.map(policy =>
          grow(slot => policyButton(slot, policy, policy.id === current.id)),
        ),
      ),
    slot => text(slot, `当前：${current.name} · ${current.summary}`),
    cooldown > 0 &&
      (slot => text(slot, `${cooldown}个月后可再次改换门风`, { style: 'detail', color: palette.accent })),
  ]);
}
