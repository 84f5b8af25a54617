/** "1 match", "2 matches". */
export const counted = (count: number, one: string, several: string) =>
  `${count.toLocaleString()} ${count === 1 ? one : several}`
