/*
 * Builds one card for music and one for sound effects, both from the same `CHANNELS` table, and a
 * card with a note below them. The controls pass their values straight to GameAudioService.
 * `refresh` goes the other way: it reads the service again and sets the switches, sliders and
 * percentages. Dragging a slider changes the volume at once, but the settings are saved when the
 * drag ends.
 */
import { GameNode } from '../../engine';
import { slider, text, toggle } from '../../ui';
import { GameAudioService } from '../GameAudioService';
import { PAGE_TOP, pageHints, type SettingsCard, type SettingsPage, settingsCard } from './settingsCard';

const TRACK_WIDTH = 680;
const CARD_HEIGHT = 384;
const NOTE = '关闭声音后保留音量设置，重新开启即可恢复。\n\n声音设置在本机生效，切换存档也会保留。';

/** Music or sound effects. */
interface Channel {
  title: string;
  hint: string;
  isOn(): boolean;
  turn(on: boolean): void;
  getVolume(): number;
  setVolume(volume: number): void;
}

/**
 * The entries are functions that ask the service on each call, so a refresh sees values changed
 * elsewhere since the page was built.
 */
const CHANNELS: readonly Channel[] = [
  {
    title: '背景音乐',
    hint: '宗门驻地与大世界的背景音乐',
    isOn: () => GameAudioService.getSettings().musicEnabled,
    turn: on => GameAudioService.setMusicEnabled(on),
    getVolume: () => GameAudioService.getSettings().musicVolume,
    setVolume: volume => GameAudioService.setMusicVolume(volume, false),
  },
  {
    title: '界面音效',
    hint: '按钮点击与界面操作的声音反馈',
    isOn: () => GameAudioService.getSettings().sfxEnabled,
    turn: on => GameAudioService.setSfxEnabled(on),
    getVolume: () => GameAudioService.getSettings().sfxVolume,
    setVolume: volume => GameAudioService.setSfxVolume(volume, false),
  },
];

/**
 * Returns the function that brings the slider and the percentage back in line with the service.
 */
function buildVolume({ node }: SettingsCard, channel: Channel): () => void {
  const end = TRACK_WIDTH / 2;
  const small = { style: 'caption', y: -330 } as const;
  text(node, '音量', { x: -end, y: -208, align: 'left', style: 'body' });
  const percent = text(node, '', { x: end, y: -208, align: 'right', style: 'label' });
  text(node, '0%', { ...small, x: -end, align: 'left' });
  text(node, '100%', { ...small, x: end, align: 'right' });
  const showVolume = () => {
    // The volume is a fraction: 0.354 is shown as 35%.
    percent.text = `${Math.round(channel.getVolume() * 100)}%`;
  };
  const track = slider(
    node,
    channel.getVolume(),
    {
      change: volume => {
        channel.setVolume(volume);
        showVolume();
      },
      // Written once a drag has ended, not with every movement of the finger.
      settled: () => void GameAudioService.saveSettings(),
    },
    { y: -270, width: TRACK_WIDTH },
  );
  return () => {
    track.set(channel.getVolume());
    showVolume();
  };
}

export function buildSoundPage(parent: GameNode): SettingsPage {
  const node = parent.addChild(new GameNode('SoundPage'));
  const refreshers = CHANNELS.map((channel, index) => {
    const card = settingsCard(
      node,
      channel.title,
      channel.hint,
      PAGE_TOP - index * (CARD_HEIGHT + 24),
      CARD_HEIGHT,
    );
    // Needs no refresh afterwards, because nothing else on the page depends on whether the channel
    // is on.
    const power = toggle(card.node, channel.isOn(), on => channel.turn(on), { x: card.right - 60, y: -76 });
    const refreshVolume = buildVolume(card, channel);
    return () => {
      power.set(channel.isOn());
      refreshVolume();
    };
  });
  // The factor 2 stands for the two channel cards above, which puts the note at -276. Another
  // channel would need a higher factor, or its card would lie under the note.
  settingsCard(node, '听音随心', NOTE, PAGE_TOP - 2 * (CARD_HEIGHT + 24), 236);
  pageHints(node)(['音乐与音效分别控制，音量拖动后即时生效。', '声音偏好自动保存在当前设备。']);
  return {
    node,
    refresh: () => {
      for (const refresh of refreshers) refresh();
    },
  };
}
