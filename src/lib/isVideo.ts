/** Whether an uploaded file is a video; its address says it. */
export const isVideo = (url: string) => /\.mp4|\.mov|video/.test(url)
