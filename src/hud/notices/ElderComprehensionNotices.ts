/*
 * Turns each comprehension notice into one toast and reports it done straight away, so none waits
 * for the player.
 */
import { ToastCenter } from '../../core/log/ToastCenter';
import { PeakElderComprehensionNoticeCenter } from '../../sect/peaks/PeakElderComprehensionNoticeCenter';
import { HudPart } from '../HudPart';

/** Shows a toast for every scripture that an elder comprehends. */
export class ElderComprehensionNotices extends HudPart {
  override bind(): void {
    PeakElderComprehensionNoticeCenter.register((notice, done) => {
      const { officeName, elderName, gradeName, targetName, scriptureName } = notice;
      const text = `${officeName}·${elderName}悟得${gradeName}${targetName}《${scriptureName}》`;
      ToastCenter.show(text, true, { routine: 'comprehension' });
      done();
    });
    // Handed over as a function: called right here, it would remove the handler registered above.
    this.watch(() => PeakElderComprehensionNoticeCenter.register(null));
  }
}
