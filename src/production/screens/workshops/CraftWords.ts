/** The words in which the four crafting panels differ. The examples are the alchemy room's. */
export interface CraftWords {
  /** "炼丹房" */
  readonly room: string;
  /** "丹炉" */
  readonly slot: string;
  /** Where a slot stands: "炉位". */
  readonly place: string;
  /** "丹方" */
  readonly recipe: string;
  /** "丹药" */
  readonly product: string;
  /** The measure word of one product: "颗". */
  readonly measure: string;
  /** "炼丹弟子" */
  readonly worker: string;
  /** "丹道" */
  readonly skill: string;
  /** "丹峰" */
  readonly peak: string;
  /** The trade: "炼丹". */
  readonly activity: string;
  /** What is done to one batch: "炼制". */
  readonly verb: string;
  /** The start button: "开炉炼丹". */
  readonly start: string;
}
