-- The heavy page in LÖVE, painted as fast as possible. heavy_page.cpp starts it with a scale and reads its
-- output.
local warmUp, frames = 20, 200
local scale, background, picture, star, began
local frame = 0

function love.load(words)
  scale = tonumber(words[1])
  love.window.setMode(1024 * scale, 684 * scale, {vsync = 0})
  background = love.graphics.newImage("background.png")
  picture = love.graphics.newImage("picture.png")
  star = love.graphics.newImage("star.png")
end

function love.draw()
  if frame == warmUp then began = love.timer.getTime() end
  if frame == warmUp + frames then
    print((love.timer.getTime() - began) * 1000 / frames)
    return love.event.quit()
  end
  love.graphics.scale(scale, scale)
  love.graphics.setColor(1, 1, 1, 1)
  love.graphics.draw(background, 0, 0, 0, 1024 / 1368, 684 / 912)
  love.graphics.setColor(1, 1, 1, 0.8)
  for i = 0, 39 do
    local x, y = 64 + i % 8 * 128, 70 + math.floor(i / 8) * 136
    love.graphics.draw(picture, x, y, frame * 0.02 + i, 1, 1, 100, 100)
  end
  love.graphics.setColor(1, 1, 1, 0.5)
  for i = 0, 79 do
    love.graphics.draw(star, (i * 53 + frame * 3) % 1024, (i * 97 + frame * 2) % 684, 0, 1, 1, 25, 25)
  end
  frame = frame + 1
end
