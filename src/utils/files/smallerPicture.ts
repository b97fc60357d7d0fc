const LONGEST_SIDE = 1600

/** Scales a photo down to viewing size, so that it uploads in seconds even on a slow line. */
export async function smallerPicture(picture: File): Promise<File> {
  // Older web views ignore a photo's orientation, and would turn portraits on their side.
  const isUpright = CSS.supports('image-orientation', 'from-image')
  if (!isUpright || !['image/jpeg', 'image/png'].includes(picture.type)) return picture
  const image = new Image()
  image.src = URL.createObjectURL(picture)
  try {
    await image.decode()
    const scale = LONGEST_SIDE / Math.max(image.naturalWidth, image.naturalHeight)
    if (scale >= 1) return picture
    const canvas = document.createElement('canvas')
    canvas.width = Math.round(image.naturalWidth * scale)
    canvas.height = Math.round(image.naturalHeight * scale)
    canvas.getContext('2d')?.drawImage(image, 0, 0, canvas.width, canvas.height)
    const content = await new Promise<Blob | null>((resolve) =>
      canvas.toBlob(resolve, picture.type, 0.85),
    )
    return content && content.size < picture.size
      ? new File([content], picture.name, { type: content.type })
      : picture
  } catch {
    // The server may know a format that this device can't decode.
    return picture
  } finally {
    URL.revokeObjectURL(image.src)
  }
}
